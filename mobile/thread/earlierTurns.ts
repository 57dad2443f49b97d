import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import { requestOlderThreadTurns } from "@quarnix/client-runtime/state/threads/threadRequests"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { isThreadFollowedAtom } from "./threadAtoms"

/** Turns that have not come by then are not waited for. */
const PATIENCE_MS = 30_000

const heldAtom = threadFamily("held-turns", (get, thread) => ({
  page: get(environmentThreadDetails.stateAtom(thread)).page,
  isFollowed: get(isThreadFollowedAtom(thread))
}))

/**
 * Loads all turns before those that are held, some at a time. Tells whether the thread then begins with its first one: the
 * computer may be away, or the user have left.
 */
export const loadEarlierTurns = (thread: ScopedThreadRef, signal: AbortSignal): Promise<boolean> =>
  new Promise((resolve) => {
    const cell = heldAtom(thread)
    /** The cursor with which earlier turns were asked for last. */
    let cursor: string | null | undefined
    let hasBegun = false
    let isOver = false
    let patience: ReturnType<typeof setTimeout> | undefined

    const end = (isWhole: boolean) => {
      isOver = true
      clearTimeout(patience)
      unsubscribe()
      signal.removeEventListener("abort", look)
      resolve(isWhole)
    }
    const look = () => {
      if (isOver) return
      const { isFollowed, page } = appAtomRegistry.get(cell)
      if (page?.hasMore !== true) return end(true)
      if (signal.aborted || !isFollowed) return end(false)
      if (page.loadingOlder) {
        hasBegun = true
      } else if (page.beforeCursor !== cursor) {
        cursor = page.beforeCursor
        hasBegun = false
        clearTimeout(patience)
        patience = setTimeout(() => end(false), PATIENCE_MS)
        requestOlderThreadTurns(thread.environmentId, thread.threadId)
      } else if (hasBegun) {
        // The earlier turns were asked for, and did not come.
        end(false)
      }
    }
    const unsubscribe = appAtomRegistry.subscribe(cell, look)
    signal.addEventListener("abort", look)
    look()
  })
