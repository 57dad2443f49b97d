import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import type * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { type ConnectionRuntime, followStreamInEnvironment } from "../environmentCells.ts"
import { parseThreadKey, type ThreadCellKey, threadKey } from "../scopedKeys.ts"
import {
  cachedThreadState,
  EMPTY_ENVIRONMENT_THREAD_STATE,
  type EnvironmentThreadState
} from "./threadProjection.ts"
import type { ThreadSnapshotLoader } from "./threadSnapshotHttp.ts"
import { makeEnvironmentThreadState, makeThreadResumeRecord } from "./threadState.ts"

/** How long a closed thread is kept in memory, so that going back to it shows it at once. */
export const THREAD_SNAPSHOT_IDLE_TTL_MS = 300_000

export type ThreadStateAtom<E = unknown> = Atom.Atom<AsyncResult.AsyncResult<EnvironmentThreadState, E>>

/** A thread is followed for as long as something reads its cell. */
export const createEnvironmentThreadStateAtoms = <R, ER>(
  runtime: ConnectionRuntime<R | EnvironmentCacheStore | ThreadSnapshotLoader, ER>
) => {
  const resumeRecords = Atom.family((key: ThreadCellKey) =>
    Atom.make(makeThreadResumeRecord).pipe(
      Atom.setIdleTTL(THREAD_SNAPSHOT_IDLE_TTL_MS),
      Atom.withLabel(`environment-thread-resume:${key}`)
    )
  )
  const states = Atom.family((key: ThreadCellKey) => {
    const { environmentId, threadId } = parseThreadKey(key)
    const resumeRecord = resumeRecords(key)
    return runtime
      .atom(
        (get) => {
          get.mount(resumeRecord)
          const resume = get.once(resumeRecord)
          const state = followStreamInEnvironment(
            environmentId,
            Stream.unwrap(Effect.map(makeEnvironmentThreadState(threadId, resume), SubscriptionRef.changes))
          )
          return resume.snapshot === undefined
            ? state
            : Stream.concat(Stream.succeed(cachedThreadState(resume.snapshot.state)), state)
        },
        { initialValue: EMPTY_ENVIRONMENT_THREAD_STATE }
      )
      .pipe(Atom.setIdleTTL(0), Atom.withLabel(`environment-thread-state:${key}`))
  })
  return {
    stateAtom: (environmentId: EnvironmentId, threadId: ThreadId) =>
      states(threadKey({ environmentId, threadId }))
  }
}
