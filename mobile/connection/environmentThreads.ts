import { createThreadEnvironmentAtoms } from "@quarnix/client-runtime/state/threads/threadCommandAtoms"
import {
  EMPTY_ENVIRONMENT_THREAD_STATE,
  type EnvironmentThreadState
} from "@quarnix/client-runtime/state/threads/threadProjection"
import { createEnvironmentThreadStateAtoms } from "@quarnix/client-runtime/state/threads/threadStateAtoms"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useCell } from "./useCell"

/** What can be asked of a thread. */
export const threadEnvironment = createThreadEnvironmentAtoms(connectionAtomRuntime)

export const environmentThreads = createEnvironmentThreadStateAtoms(connectionAtomRuntime)

/** Follows a thread for as long as the screen shows it. */
export const useEnvironmentThread = (
  environmentId: EnvironmentId | null,
  threadId: ThreadId | null
): EnvironmentThreadState => {
  const result = useCell(
    environmentId === null || threadId === null ? null : environmentThreads.stateAtom(environmentId, threadId)
  )
  return result === null
    ? EMPTY_ENVIRONMENT_THREAD_STATE
    : AsyncResult.getOrElse(result, () => EMPTY_ENVIRONMENT_THREAD_STATE)
}
