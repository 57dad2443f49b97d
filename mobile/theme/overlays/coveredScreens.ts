import { makeListeners } from "@quarnix/shared/listeners"
import { useEffect, useSyncExternalStore } from "react"
import { catchMovesBehind } from "../presses/pressGuard"
import { useLateChange } from "../presses/useLateChange"

// Whether a window covers all screens. Each counts for as long as the screen that opened it keeps it mounted.

/** How long a window still counts as in use after it has closed: what is chosen in a sheet begins up to 300 ms later. */
const BEGINNING_MS = 500

/** How many windows are open. */
let open = 0
/** How many are open, or have closed so recently that they still count as in use. */
let inUse = 0
const { subscribe, tell } = makeListeners()

const change = (opened: number, used: number) => {
  open += opened
  inUse += used
  tell()
}

/** To be used in every window that covers the screens. */
export const useCoversScreens = (): void => {
  useLateChange()
  useEffect(() => {
    change(1, 1)
    return () => {
      change(-1, 0)
      setTimeout(() => change(0, -1), BEGINNING_MS)
      catchMovesBehind()
    }
  }, [])
}

export const useAreScreensCovered = (): boolean => useSyncExternalStore(subscribe, () => open > 0)

/**
 * True while a window covers the screens, and until what was chosen in it has begun. If a screen disappears earlier, that choice
 * is lost with it.
 */
export const isWindowInUse = (): boolean => inUse > 0

export const useIsWindowInUse = (): boolean => useSyncExternalStore(subscribe, isWindowInUse)

/** Calls `run` once no window is in use, which may be now. A window would hide what appears on the screens. */
export const onceUncovered = (run: () => void): void => {
  if (!isWindowInUse()) return run()
  const unsubscribe = subscribe(() => {
    if (isWindowInUse()) return
    unsubscribe()
    run()
  })
}

/** The sheets and lists in which the lawyer is choosing something for a question. Each has an object of its own. */
const choices = new Set<object>()

/**
 * To be used with the sheets of a question, and on every page that lists where it can go. The choice is not over when a notification
 * leads to another page: the sheet or list is there again when the lawyer comes back.
 */
export const useChoice = (isOpen = true): void =>
  useEffect(() => {
    if (!isOpen) return
    const choice = {}
    choices.add(choice)
    return () => void setTimeout(() => choices.delete(choice), BEGINNING_MS)
  }, [isOpen])

/** Returns a function that tells whether the lawyer is choosing something in a sheet or list that has opened since this call. */
export const watchForChoice = (): (() => boolean) => {
  const before = new Set(choices)
  return () => [...choices].some((choice) => !before.has(choice))
}
