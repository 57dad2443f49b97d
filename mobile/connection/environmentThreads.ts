import { useAtomValue } from "@effect/atom-react/Hooks"
import { createThreadEnvironmentAtoms } from "@quarnix/client-runtime/state/threads/threadCommandAtoms"
import { createEnvironmentThreadDetailAtoms } from "@quarnix/client-runtime/state/threads/threadDetailAtoms"
import {
  EMPTY_ENVIRONMENT_THREAD_STATE,
  type EnvironmentThreadState
} from "@quarnix/client-runtime/state/threads/threadProjection"
import {
  createEnvironmentThreadStateAtoms,
  type ThreadStateAtom
} from "@quarnix/client-runtime/state/threads/threadStateAtoms"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** What can be asked of a thread. */
export const threadEnvironment = createThreadEnvironmentAtoms(connectionAtomRuntime)

export const environmentThreads = createEnvironmentThreadStateAtoms(connectionAtomRuntime)

export const environmentThreadDetails = createEnvironmentThreadDetailAtoms(environmentThreads.stateAtom)

const noThreadAtom: ThreadStateAtom<never> = Atom.make(
  AsyncResult.success(EMPTY_ENVIRONMENT_THREAD_STATE)
).pipe(Atom.withLabel("mobile-environment-thread:empty"))

/** Follows a thread for as long as the screen shows it. */
export const useEnvironmentThread = (
  environmentId: EnvironmentId | null,
  threadId: ThreadId | null
): EnvironmentThreadState => {
  const result = useAtomValue<AsyncResult.AsyncResult<EnvironmentThreadState, unknown>>(
    environmentId === null || threadId === null
      ? noThreadAtom
      : environmentThreads.stateAtom(environmentId, threadId)
  )
  return AsyncResult.getOrElse(result, () => EMPTY_ENVIRONMENT_THREAD_STATE)
}
