import { useKeyboardHeight } from "./useKeyboardHeight"
import { useWindowHeight } from "./useWindowHeight"

/** In a lower window, a screen's header and a field with its controls have no room above each other. */
const LEAST_HEIGHT = 240

/** Whether the keyboard leaves only a strip of the window, as on a phone that lies on its side. */
export const useIsFlat = (): boolean => {
  const keyboardHeight = useKeyboardHeight()
  return useWindowHeight() - keyboardHeight < LEAST_HEIGHT && keyboardHeight > 0
}
