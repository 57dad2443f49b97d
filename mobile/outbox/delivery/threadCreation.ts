import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { createEnvironmentThreadDetailAtoms } from "@quarnix/client-runtime/state/threads/threadDetailAtoms"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import { EMPTY_ENVIRONMENT_THREAD_STATE } from "@quarnix/client-runtime/state/threads/threadProjection"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { environmentThreads } from "../../connection/environmentThreads"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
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

/**
 * The state of a conversation. Empty until the computer has created the conversation, because it would refuse every request for
 * it.
 */
const threadStateAtom = threadFamily("made-state", (get, thread) => {
  const pending = get(pendingThreadCreationAtom(thread))
  const isUnmade =
    pending !== null &&
    pending.outcome?.kind !== "delivered" &&
    get(environmentThreadShells.threadShellAtom(thread)) === null
  return isUnmade
    ? AsyncResult.success(EMPTY_ENVIRONMENT_THREAD_STATE)
    : get(environmentThreads.stateAtom(thread.environmentId, thread.threadId))
})

/** What threads hold, loaded while a screen shows them. */
export const environmentThreadDetails = createEnvironmentThreadDetailAtoms((environmentId, threadId) =>
  threadStateAtom({ environmentId, threadId })
)
