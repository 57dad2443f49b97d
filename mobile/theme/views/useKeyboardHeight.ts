import { useSyncExternalStore } from "react"
import { keyboard } from "../../platform/keyboard"

/** How much of the window's foot the software keyboard covers. */
export const useKeyboardHeight = (): number => useSyncExternalStore(keyboard.subscribe, keyboard.height)
