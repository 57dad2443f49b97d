import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { EnvironmentCacheStore } from "../../platform/persistence.ts"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"
import { type ConnectionRuntime, followStreamInEnvironment } from "../environmentCells.ts"
import { EMPTY_SHELL_STATE, type EnvironmentShellState, UNREAD_SHELL_STATE } from "./shellProjection.ts"
import type { ShellSnapshotLoader } from "./shellSnapshotHttp.ts"
import { makeEnvironmentShellState } from "./shellState.ts"

export const createEnvironmentShellAtoms = <R, ER>(
  runtime: ConnectionRuntime<R | EnvironmentCacheStore | ShellSnapshotLoader, ER>
) => {
  const stateAtom = Atom.family((environmentId: EnvironmentId) =>
    runtime.atom(
      () =>
        followStreamInEnvironment(
          environmentId,
          Stream.unwrap(Effect.map(makeEnvironmentShellState, SubscriptionRef.changes))
        ),
      { initialValue: UNREAD_SHELL_STATE }
    )
  )
  const stateValueAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => AsyncResult.getOrElse(get(stateAtom(environmentId)), () => EMPTY_SHELL_STATE)).pipe(
      Atom.withLabel(`environment-shell-state-value:${environmentId}`)
    )
  )
  return { stateAtom, stateValueAtom }
}

export const createEnvironmentSnapshotAtom = <E>(
  stateAtom: (environmentId: EnvironmentId) => Atom.Atom<AsyncResult.AsyncResult<EnvironmentShellState, E>>
): ((environmentId: EnvironmentId) => Atom.Atom<OrchestrationShellSnapshot | null>) =>
  Atom.family((environmentId) =>
    Atom.make(
      (get) => AsyncResult.getOrElse(get(stateAtom(environmentId)), () => EMPTY_SHELL_STATE).snapshot
    ).pipe(Atom.withLabel(`environment-snapshot:${environmentId}`))
  )

/** What one line above all lists needs to say of their freshness. */
export interface EnvironmentShellSummary {
  readonly hasSnapshot: boolean
  /** True if every computer has sent its list, now or earlier, so that no computer's records are missing. */
  readonly isWhole: boolean
  readonly hasSynchronizingShell: boolean
  readonly hasCachedShell: boolean
  readonly hasLiveShell: boolean
  readonly firstError: string | null
  readonly latestSnapshotUpdatedAt: string | null
}

export const summarizeShells = (states: ReadonlyArray<EnvironmentShellState>): EnvironmentShellSummary => {
  const has = (status: EnvironmentShellState["status"]) => states.some((state) => state.status === status)
  const updates = states.flatMap(({ snapshot }) => (snapshot === null ? [] : [snapshot.updatedAt]))
  return {
    hasSnapshot: updates.length > 0,
    isWhole: updates.length > 0 && updates.length === states.length,
    hasSynchronizingShell: has("synchronizing"),
    hasCachedShell: has("cached"),
    hasLiveShell: has("live"),
    firstError: states.find(({ error }) => error !== null)?.error ?? null,
    latestSnapshotUpdatedAt: updates.reduce<string | null>(
      (latest, updatedAt) => (latest === null || updatedAt > latest ? updatedAt : latest),
      null
    )
  }
}

const summariesEqual = (a: EnvironmentShellSummary, b: EnvironmentShellSummary) =>
  (Object.keys(a) as ReadonlyArray<keyof EnvironmentShellSummary>).every((key) => a[key] === b[key])

export const createEnvironmentShellSummaryAtom = ({
  catalogValueAtom,
  shellStateValueAtom
}: {
  readonly catalogValueAtom: Atom.Atom<EnvironmentCatalog>
  readonly shellStateValueAtom: (environmentId: EnvironmentId) => Atom.Atom<EnvironmentShellState>
}): Atom.Atom<EnvironmentShellSummary> =>
  Atom.make((get) =>
    summarizeShells(
      [...get(catalogValueAtom).entries.keys()].map((environmentId) =>
        get(shellStateValueAtom(environmentId))
      )
    )
  ).pipe(Atom.withEquality(summariesEqual), Atom.withLabel("environment-shell-summary"))
