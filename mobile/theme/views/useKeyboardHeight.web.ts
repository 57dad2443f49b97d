import { useSyncExternalStore } from "react"
import { keyboard } from "../../platform/keyboard"

export const useKeyboardHeight = (): number => useSyncExternalStore(keyboard.subscribe, keyboard.height)
