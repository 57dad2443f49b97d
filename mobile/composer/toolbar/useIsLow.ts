import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"

const LOW = 420

/** A phone on its side, or the keyboard of a small one, leaves room for a line or two beside what goes along with them. */
export const useIsLow = (): boolean => useWindowHeight() - useKeyboardHeight() < LOW
