import { makeListeners } from "@quarnix/shared/listeners"
import { useEffect, useSyncExternalStore } from "react"
import { catchTapOnWindow } from "../presses/pressGuard"

// Whether a window covers all screens. Each counts for as long as the screen that opened it keeps it mounted.

let windows = 0
const { subscribe, tell } = makeListeners()

const change = (by: number) => {
  windows += by
  tell()
}

/** To be used in every window over the screens. Once it has closed, a second tap does not press what was below it. */
export const useCoversScreens = (): void =>
  useEffect(() => {
    change(1)
    return () => {
      change(-1)
      catchTapOnWindow()
    }
  }, [])

export const useAreScreensCovered = (): boolean => useSyncExternalStore(subscribe, () => windows > 0)
