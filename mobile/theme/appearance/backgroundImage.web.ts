import type { ViewStyle } from "react-native"

export const backgroundImage = (gradient: string): ViewStyle => ({ backgroundImage: gradient }) as ViewStyle
