import { useAtomValue } from "@effect/atom-react/Hooks"
import {
  createEnvironmentShellAtoms,
  createEnvironmentShellSummaryAtom,
  createEnvironmentSnapshotAtom
} from "@quarnix/client-runtime/state/shell/shellAtoms"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EarlierProject } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { environmentCatalog } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** The cases and conversations of each computer, and how fresh they are. */
export const environmentShell = createEnvironmentShellAtoms(connectionAtomRuntime)

export const environmentSnapshotAtom = createEnvironmentSnapshotAtom(environmentShell.stateAtom)

/** Where a conversation was before it was put into its case. Null if this phone has not seen it move. */
export const useEarlierProject = ({ environmentId, threadId }: ScopedThreadRef): EarlierProject | null =>
  useAtomValue(
    environmentSnapshotAtom(environmentId),
    (snapshot) => snapshot?.earlierProjects?.[threadId] ?? null
  )

/** How fresh the lists of all computers are together. */
export const environmentShellSummaryAtom = createEnvironmentShellSummaryAtom({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  shellStateValueAtom: environmentShell.stateValueAtom
})
