import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"

const SEPARATOR = "\u001f"

/** One key for the same computers, in whatever order they are named. */
export const makeArchivedThreadsEnvironmentKey = (environmentIds: ReadonlyArray<EnvironmentId>): string =>
  environmentIds.toSorted().join(SEPARATOR)

const parseArchivedThreadsEnvironmentKey = (key: string): ReadonlyArray<EnvironmentId> =>
  key === "" ? [] : key.split(SEPARATOR).map((id) => EnvironmentId.make(id))

export interface ArchivedThreads {
  readonly snapshots: ReadonlyArray<{
    readonly environmentId: EnvironmentId
    readonly snapshot: OrchestrationShellSnapshot
  }>
  readonly error: string | null
  readonly isLoading: boolean
}

/** Archived threads are not in the list of a computer: they are asked for, and those that came are shown. */
export const createArchivedThreadSnapshotsAtomFamily = <E>({
  getSnapshotAtom,
  labelPrefix
}: {
  readonly getSnapshotAtom: (
    environmentId: EnvironmentId
  ) => Atom.Atom<AsyncResult.AsyncResult<OrchestrationShellSnapshot, E>>
  readonly labelPrefix: string
}): ((key: string) => Atom.Atom<ArchivedThreads>) =>
  Atom.family((key) =>
    Atom.make((get): ArchivedThreads => {
      const results = parseArchivedThreadsEnvironmentKey(key).map((environmentId) => ({
        environmentId,
        result: get(getSnapshotAtom(environmentId))
      }))
      return {
        snapshots: results.flatMap(({ environmentId, result }) => {
          const snapshot = AsyncResult.getOrElse(result, () => null)
          return snapshot === null ? [] : [{ environmentId, snapshot }]
        }),
        error: results.some(({ result }) => AsyncResult.isFailure(result)) ? "归档没能全部加载出来。" : null,
        isLoading: results.some(({ result }) => result.waiting)
      }
    }).pipe(Atom.withLabel(`${labelPrefix}:${key}`))
  )
