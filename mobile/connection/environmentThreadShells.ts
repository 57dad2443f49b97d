import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentThreadShellAtoms } from "@quarnix/client-runtime/state/shell/threadShellAtoms"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"
import { useCell } from "./useCell"

/** The conversations of all computers as lists show them. */
export const environmentThreadShells = createEnvironmentThreadShellAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: environmentSnapshotAtom
})

export const useThreadShells = (): ReadonlyArray<ScopedThreadShell> =>
  useAtomValue(environmentThreadShells.threadShellsAtom)

export const useThreadShell = (ref: ScopedThreadRef | null): ScopedThreadShell | null =>
  useCell(ref === null ? null : environmentThreadShells.threadShellAtom(ref))
