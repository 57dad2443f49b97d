import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentThreadShellAtoms } from "@quarnix/client-runtime/state/shell/threadShellAtoms"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"

/** The conversations of all computers as lists show them. */
export const environmentThreadShells = createEnvironmentThreadShellAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: environmentSnapshotAtom
})

const noThreadShellAtom = Atom.make((): ScopedThreadShell | null => null).pipe(
  Atom.withLabel("mobile-thread-shell:empty")
)

export const useThreadShells = (): ReadonlyArray<ScopedThreadShell> =>
  useAtomValue(environmentThreadShells.threadShellsAtom)

export const useThreadShell = (ref: ScopedThreadRef | null): ScopedThreadShell | null =>
  useAtomValue(ref === null ? noThreadShellAtom : environmentThreadShells.threadShellAtom(ref))
