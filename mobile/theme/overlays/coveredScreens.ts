import { makeListeners } from "@quarnix/shared/listeners"
import { useEffect, useSyncExternalStore } from "react"
import { catchMovesBehind } from "../presses/pressGuard"
import { useLateChange } from "../presses/useLateChange"

// Whether a window covers all screens. Each counts for as long as the screen that opened it keeps it mounted.

let windows = 0
const { subscribe, tell } = makeListeners()

/** How long a window still counts as in use after it has closed: what is chosen in a sheet begins up to 300 ms later. */
const BEGINNING_MS = 500

let isInUse = false
let end: ReturnType<typeof setTimeout> | undefined

const change = (by: number) => {
  windows += by
  clearTimeout(end)
  if (windows > 0) isInUse = true
  else {
    end = setTimeout(() => {
      isInUse = false
      tell()
    }, BEGINNING_MS)
  }
  tell()
}

/** To be used in every window that covers the screens. */
export const useCoversScreens = (): void => {
  useLateChange()
  useEffect(() => {
    change(1)
    return () => {
      change(-1)
      catchMovesBehind()
    }
  }, [])
}

export const useAreScreensCovered = (): boolean => useSyncExternalStore(subscribe, () => windows > 0)

/**
 * True while a window covers the screens, and until what was chosen in it has begun. If a screen disappears earlier, that choice
 * is lost with it.
 */
export const isWindowInUse = (): boolean => isInUse

export const useIsWindowInUse = (): boolean => useSyncExternalStore(subscribe, isWindowInUse)

/** Calls `run` once no window is in use, which may be now. A window would hide what appears on the screens. */
export const onceUncovered = (run: () => void): void => {
  if (!isInUse) return run()
  const unsubscribe = subscribe(() => {
    if (isInUse) return
    unsubscribe()
    run()
  })
}
