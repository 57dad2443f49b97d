import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentThreadShellAtoms } from "@quarnix/client-runtime/state/shell/threadShellAtoms"
import { withThreadChanges } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"
import { changesAtComputerAtom } from "./threadChanges"
import { useCell } from "./useCell"

const shownSnapshotAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => {
    const snapshot = get(environmentSnapshotAtom(environmentId))
    return snapshot && withThreadChanges(snapshot, get(changesAtComputerAtom(environmentId)))
  }).pipe(Atom.withLabel(`mobile:shown-snapshot:${environmentId}`))
)

/**
 * The conversations of all computers as lists show them: with what the user has done to them, also before their computers
 * know of it.
 */
export const environmentThreadShells = createEnvironmentThreadShellAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: shownSnapshotAtom
})

export const useThreadShells = (): ReadonlyArray<ScopedThreadShell> =>
  useAtomValue(environmentThreadShells.threadShellsAtom)

export const useThreadShell = (ref: ScopedThreadRef | null): ScopedThreadShell | null =>
  useCell(ref === null ? null : environmentThreadShells.threadShellAtom(ref))
