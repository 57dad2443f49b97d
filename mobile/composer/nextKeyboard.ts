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

/** The screen is on its way in until then. */
const AFTER_MS = 120

/** For the field of a question. */
export const useNextKeyboard = (field: RefObject<ComposerEditorHandle | null>): void => {
  const isSeen = useIsSeen()
  useEffect(() => {
    if (!isSeen || !takeWish()) return
    const opening = setTimeout(() => field.current?.focusAtEnd(), AFTER_MS)
    // The keyboard would open over another tab or screen, and the lawyer's next tap there would only close it.
    return () => clearTimeout(opening)
  }, [field, isSeen])
}
