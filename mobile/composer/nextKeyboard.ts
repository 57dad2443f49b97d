import { type RefObject, useEffect } from "react"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"

let isWanted = false

/** The next field for a question opens with the keyboard. */
export const openKeyboardNext = (): void => {
  isWanted = true
}

const takeWish = (): boolean => {
  const was = isWanted
  isWanted = false
  return was
}

/** Until then, the screen is still sliding in. */
const AFTER_MS = 120

/** Opens the keyboard in a question's field if `openKeyboardNext` was called for it. */
export const useNextKeyboard = (field: RefObject<ComposerEditorHandle | null>): void => {
  const isSeen = useIsSeen()
  useEffect(() => {
    if (!isSeen || !takeWish()) return
    const opening = setTimeout(() => field.current?.focusAtEnd(), AFTER_MS)
    // The keyboard would open over another tab or screen, and the lawyer's next tap there would only close it.
    return () => clearTimeout(opening)
  }, [field, isSeen])
}
