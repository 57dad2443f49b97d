import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../queue/threadOutboxManager"
import { type PendingThreadCreationOutcome, pendingThreadCreationOutcomesAtom } from "./deliveryCells"

/** A thread that the phone has begun: with which message, and what became of it. */
export interface PendingThreadCreation {
  readonly message: QueuedThreadMessage
  /** Null while the message waits in the queue. */
  readonly outcome: PendingThreadCreationOutcome | null
}

const queuedCreationAtom = threadFamily("queued-creation", (get, { environmentId, threadId }) => {
  const queued = get(queuedMessagesAtom)[scopedThreadKey(environmentId, threadId)] ?? []
  return queued.find(({ creation }) => creation !== undefined) ?? null
})

const creationOutcomeAtom = threadFamily(
  "creation-outcome",
  (get, { environmentId, threadId }) =>
    get(pendingThreadCreationOutcomesAtom).get(scopedThreadKey(environmentId, threadId)) ?? null
)

export const pendingThreadCreationAtom = threadFamily(
  "pending-creation",
  (get, thread): PendingThreadCreation | null => {
    const outcome = get(creationOutcomeAtom(thread))
    const message = get(queuedCreationAtom(thread)) ?? outcome?.message
    return message === undefined ? null : { message, outcome }
  }
)
