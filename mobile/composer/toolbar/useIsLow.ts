import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"

const LOW = 420

/** Whether the window has room for only a line or two of text, as on a phone held sideways or above a small phone's keyboard. */
export const useIsLow = (): boolean => useWindowHeight() - useKeyboardHeight() < LOW
