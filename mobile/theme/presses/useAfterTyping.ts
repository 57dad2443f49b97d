import { useMemo } from "react"
import { useLatest } from "./useLatest"

/**
 * A busy phone tells the app of the last letters and of the press after them in one go, before anything is drawn anew. The
 * press then waits for that, and acts on what was typed instead of what could be seen. It counts no longer where that has
 * disabled what was pressed. Not for a button that may be another one by then.
 */
export const useAfterTyping = (act: (() => void) | undefined, isDisabled = false) => {
  const latest = useLatest(isDisabled ? undefined : act)
  // React draws what comes of typing in such a turn, too, and has asked for one before.
  return useMemo(() => latest && (() => queueMicrotask(latest)), [latest])
}
