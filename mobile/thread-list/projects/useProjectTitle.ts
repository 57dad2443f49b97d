import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { WORKBENCH_PROJECT_ID } from "../../docket/caseListEntries"
import { useHomeListOptions } from "../list/threadListPreferences"
import { buildHomeProjectScopes, projectTitles } from "./projectGroups"

/** What belongs to no case is shown under a name of its own. */
const WORKBENCH_TITLE = "对话"

/** How lists name the case that a conversation belongs to. */
export const useProjectTitle = (
  projects: ReadonlyArray<ScopedProject>
): ((of: ScopedProjectRef) => string) => {
  const { projectGroupingMode } = useHomeListOptions()
  const titles = projectTitles(buildHomeProjectScopes({ projects, environmentId: null, projectGroupingMode }))
  return ({ environmentId, projectId }) =>
    projectId === WORKBENCH_PROJECT_ID
      ? WORKBENCH_TITLE
      : (titles.get(scopedProjectKey(environmentId, projectId)) ?? "")
}
