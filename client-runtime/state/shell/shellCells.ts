import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type * as Atom from "effect/reactivity/Atom"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"

/** What the lists across computers are derived from. */
export interface ShellCells {
  readonly catalogValueAtom: Atom.Atom<EnvironmentCatalog>
  readonly snapshotAtom: (environmentId: EnvironmentId) => Atom.Atom<OrchestrationShellSnapshot | null>
}
