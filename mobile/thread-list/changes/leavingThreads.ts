import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import * as Atom from "effect/reactivity/Atom"
import { appState } from "../../platform/device/appState"

// A conversation that is put aside leaves its place at once, however slow its computer is.

/** A row slides out, and then closes up. */
export const ROW_LEAVES = { slideMs: 220, closeMs: 180 } as const

/** The rows that are on their way out. */
export const leavingThreadsAtom = Atom.make<ReadonlySet<ScopedThreadKey>>(new Set<ScopedThreadKey>()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:leaving-threads")
)

let listsOnScreen = 0

/** To be called by a list while it is on the screen. Without any such list, nothing waits for the animation. */
export const showLeavingThreads = (): (() => void) => {
  listsOnScreen++
  return () => {
    listsOnScreen--
  }
}

/** Waits for a fixed time, not for the row itself: that may be scrolled away. */
export const slidOut = () =>
  new Promise<void>((resolve) => {
    if (listsOnScreen === 0 || appState.current() !== "active") return resolve()
    const end = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(end, ROW_LEAVES.slideMs + ROW_LEAVES.closeMs)
    const stop = appState.subscribe(end)
  })
