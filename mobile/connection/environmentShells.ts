import {
  createEnvironmentShellAtoms,
  createEnvironmentShellSummaryAtom,
  createEnvironmentSnapshotAtom
} from "@quarnix/client-runtime/state/shell/shellAtoms"
import { environmentCatalog } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** The cases and conversations of each computer, and how fresh they are. */
export const environmentShell = createEnvironmentShellAtoms(connectionAtomRuntime)

export const environmentSnapshotAtom = createEnvironmentSnapshotAtom(environmentShell.stateAtom)

/** How fresh the lists of all computers are together. */
export const environmentShellSummaryAtom = createEnvironmentShellSummaryAtom({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  shellStateValueAtom: environmentShell.stateValueAtom
})
