import { useSyncExternalStore } from "react"
import { keyboard } from "../../platform/screen/keyboard"

export const useKeyboardHeight = (): number => useSyncExternalStore(keyboard.subscribe, keyboard.height)
