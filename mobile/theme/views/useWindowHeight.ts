import { useWindowDimensions } from "react-native"

/** With what the software keyboard covers of it. */
export const useWindowHeight = (): number => useWindowDimensions().height
