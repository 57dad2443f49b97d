import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import * as Atom from "effect/reactivity/Atom"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { appState } from "../../platform/device/appState"
import { rowId } from "../order/threadMoves"

// A conversation that is put aside leaves the list at once, however slow its computer is. It comes back if the computer
// refuses, and stands where it now belongs once the computer says so.

/** A row slides out, and then closes up. */
export const ROW_LEAVES = { slideMs: 220, closeMs: 180 } as const

/** After this the row shows again, if the computer has accepted the command but never reported the change. */
const LONGEST_ABSENCE_MS = 10_000

export const leavingThreadsAtom = Atom.make<ReadonlyMap<string, "leaving" | "gone">>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:leaving-threads")
)

const setAway = (id: string, state: "leaving" | "gone" | null) =>
  appAtomRegistry.update(leavingThreadsAtom, (threads) => {
    const next = new Map(threads)
    if (state === null) next.delete(id)
    else next.set(id, state)
    return next
  })

let listsOnScreen = 0

/** To be called by a list while it is on the screen. Without any, commands do not wait for the animation. */
export const showLeavingThreads = (): (() => void) => {
  listsOnScreen++
  return () => {
    listsOnScreen--
  }
}

/** Waits for a fixed time, not for the row itself: that may be scrolled away, but the command must be sent. */
const slidOut = () =>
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

const placeOf = (thread: ScopedThreadShell | null) =>
  thread && [thread.archivedAt, thread.settledOverride, thread.snoozedUntil].join()

const whenMoved = (thread: ScopedThreadShell, then: () => void) => {
  const cell = environmentThreadShells.threadShellAtom({
    environmentId: thread.environmentId,
    threadId: thread.id
  })
  const end = () => {
    clearTimeout(timer)
    stop()
    then()
  }
  const timer = setTimeout(end, LONGEST_ABSENCE_MS)
  const stop = appAtomRegistry.subscribe(cell, (shell) => {
    if (placeOf(shell) !== placeOf(thread)) end()
  })
  if (placeOf(appAtomRegistry.get(cell)) !== placeOf(thread)) end()
}

/** Takes the row out, then does the work. `work` answers whether the conversation has really gone. */
export const withThreadDismissal = async (
  thread: ScopedThreadShell,
  work: () => Promise<boolean>
): Promise<boolean> => {
  const id = rowId(thread)
  setAway(id, "leaving")
  let hasGone = false
  try {
    await slidOut()
    setAway(id, "gone")
    hasGone = await work()
    return hasGone
  } finally {
    if (hasGone) whenMoved(thread, () => setAway(id, null))
    else setAway(id, null)
  }
}
