import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../theme/views/useWindowHeight"

/** In a lower window, as on a phone that lies on its side, what is to be approved could not be read above the composer. */
export const LOW_WINDOW = 480

/** Whether the window is as low as that for as long as the keyboard is open. */
export const useIsCramped = (): boolean => {
  const height = useWindowHeight()
  const keyboardHeight = useKeyboardHeight()
  return height >= LOW_WINDOW && height - keyboardHeight < LOW_WINDOW
}
