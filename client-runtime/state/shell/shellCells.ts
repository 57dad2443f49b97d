import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type * as Atom from "effect/reactivity/Atom"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"

/** What the lists across computers are derived from. */
export interface ShellCells {
  readonly catalogValueAtom: Atom.Atom<EnvironmentCatalog>
  readonly snapshotAtom: (environmentId: EnvironmentId) => Atom.Atom<OrchestrationShellSnapshot | null>
}

const EMPTY_INDEX = new Map<never, never>()

/** For readers that ask for one record at a time. The last of several with one id counts. */
export const indexById = <Id, A extends { readonly id: Id }>(list: ReadonlyArray<A>): ReadonlyMap<Id, A> =>
  list.length === 0 ? EMPTY_INDEX : new Map(list.map((item) => [item.id, item]))
