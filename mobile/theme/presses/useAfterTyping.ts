import { useMemo } from "react"
import { useLatest } from "./useLatest"

/**
 * For a button that uses what was typed. A busy phone may report the last letters and the press after them at once, before the
 * screen is drawn again. The press then waits for that, so that `act` knows all letters. If they have disabled the button, the
 * press does nothing. Not for a button that may do something else by then.
 */
export const useAfterTyping = (act: (() => void) | undefined, isDisabled = false) => {
  const latest = useLatest(isDisabled ? undefined : act)
  // React draws the typed letters in a microtask too, and has queued it earlier.
  return useMemo(() => latest && (() => queueMicrotask(latest)), [latest])
}
