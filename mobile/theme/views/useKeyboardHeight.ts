import { useSyncExternalStore } from "react"
import { keyboard } from "../../platform/screen/keyboard"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"

/** How much of the window's foot the software keyboard covers. */
export const useKeyboardHeight = (): number => {
  const height = useSyncExternalStore(keyboard.subscribe, keyboard.height)
  const { bottom } = useSafeAreaInsets()
  // Android measures its keyboard from the top of the navigation bar, over which the app draws too.
  return height > 0 ? height + bottom : 0
}
