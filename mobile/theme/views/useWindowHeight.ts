import { useWindowDimensions } from "react-native"

/** The height of the window, with the part that the software keyboard covers. */
export const useWindowHeight = (): number => useWindowDimensions().height
