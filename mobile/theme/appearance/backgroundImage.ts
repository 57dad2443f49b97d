import type { ViewStyle } from "react-native"

/** A gradient as CSS writes it. */
export const backgroundImage = (gradient: string): ViewStyle => ({ experimental_backgroundImage: gradient })
