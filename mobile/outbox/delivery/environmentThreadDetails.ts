import { createEnvironmentThreadDetailAtoms } from "@quarnix/client-runtime/state/threads/threadDetailAtoms"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import { EMPTY_ENVIRONMENT_THREAD_STATE } from "@quarnix/client-runtime/state/threads/threadProjection"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { environmentThreads } from "../../connection/environmentThreads"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { pendingThreadCreationAtom } from "./pendingThreadCreation"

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
