import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { useHomeListOptions } from "../list/threadListPreferences"
import { buildHomeProjectScopes, projectNames } from "./projectGroups"

/** Names cases as the user has them grouped. */
export const useProjectTitle = (projects: ReadonlyArray<ScopedProject>) => {
  const { projectGroupingMode } = useHomeListOptions()
  return projectNames(buildHomeProjectScopes({ projects, environmentId: null, projectGroupingMode }))
}
