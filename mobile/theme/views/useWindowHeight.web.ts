import { useWindowDimensions } from "react-native"
import { useKeyboardHeight } from "./useKeyboardHeight"

/** Browsers leave out of the window what their keyboard covers. */
export const useWindowHeight = (): number => useWindowDimensions().height + useKeyboardHeight()
