import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import { type ThreadCellKey, threadKey } from "../scopedKeys.ts"

// How screens and workers reach the threads that are open. All calls return at once: the thread takes note, and does
// the work later.

type Unregister = () => void

interface OlderTurnRequests {
  /** A later callback for the same thread takes the place of the earlier one. */
  readonly register: (key: ThreadCellKey, callback: () => void) => Unregister
  /** Has the thread load its next earlier turns. False if the thread is not open. */
  readonly request: (key: ThreadCellKey) => boolean
}

interface SnapshotRefreshRequests {
  readonly register: (environmentId: EnvironmentId, callback: (time: number) => boolean) => Unregister
  /** How many threads of the computer will load anew. */
  readonly request: (environmentId: EnvironmentId, time: number) => number
}

const makeOlderTurnRequests = (): OlderTurnRequests => {
  const callbacks = new Map<ThreadCellKey, () => void>()
  return {
    register: (key, callback) => {
      callbacks.set(key, callback)
      return () => {
        if (callbacks.get(key) === callback) callbacks.delete(key)
      }
    },
    request: (key) => {
      const callback = callbacks.get(key)
      callback?.()
      return callback !== undefined
    }
  }
}

const makeSnapshotRefreshRequests = (): SnapshotRefreshRequests => {
  const callbacks = new Map<EnvironmentId, Set<(time: number) => boolean>>()
  return {
    register: (environmentId, callback) => {
      const own = callbacks.get(environmentId) ?? new Set()
      callbacks.set(environmentId, own.add(callback))
      return () => {
        own.delete(callback)
        if (own.size === 0 && callbacks.get(environmentId) === own) callbacks.delete(environmentId)
      }
    },
    request: (environmentId, time) =>
      [...(callbacks.get(environmentId) ?? [])].filter((callback) => callback(time)).length
  }
}

const olderTurnRequests = makeOlderTurnRequests()
const snapshotRefreshRequests = makeSnapshotRefreshRequests()

export const ThreadOlderTurnRequests = Context.Reference<OlderTurnRequests>(
  "@quarnix/client-runtime/state/threads/ThreadOlderTurnRequests",
  { defaultValue: () => olderTurnRequests }
)

export const ThreadSnapshotRefreshRequests = Context.Reference<SnapshotRefreshRequests>(
  "@quarnix/client-runtime/state/threads/ThreadSnapshotRefreshRequests",
  { defaultValue: () => snapshotRefreshRequests }
)

/** Loads the next earlier turns of an open thread. False when it is not open. */
export const requestOlderThreadTurns = (environmentId: EnvironmentId, threadId: ThreadId): boolean =>
  olderTurnRequests.request(threadKey({ environmentId, threadId }))

/** Loads anew the open threads of a computer that have been followed since before this time. Gives their number. */
export const requestThreadSnapshotRefresh = (environmentId: EnvironmentId, time: number): number =>
  snapshotRefreshRequests.request(environmentId, time)
