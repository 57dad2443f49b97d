import { useAtomValue } from "@effect/atom-react/Hooks"
import { createProjectEnvironmentAtoms } from "@quarnix/client-runtime/state/projects/projectEnvironmentAtoms"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentProjectAtoms } from "@quarnix/client-runtime/state/shell/projectAtoms"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useCell } from "./useCell"

/** What can be asked of a case and of the files in its folder. */
export const projectEnvironment = createProjectEnvironmentAtoms(connectionAtomRuntime)

export const environmentProjects = createEnvironmentProjectAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: environmentSnapshotAtom
})

/** The cases of all computers. */
export const useProjects = (): ReadonlyArray<ScopedProject> => useAtomValue(environmentProjects.projectsAtom)

export const useProject = (ref: ScopedProjectRef | null): ScopedProject | null =>
  useCell(ref === null ? null : environmentProjects.projectAtom(ref))
