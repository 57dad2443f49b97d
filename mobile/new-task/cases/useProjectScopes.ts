import { useProjects } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { useHomeListOptions } from "../../thread-list/list/threadListPreferences"
import { buildHomeProjectScopes, type HomeProjectScope } from "../../thread-list/projects/projectGroups"
import { sortHomeProjectScopes } from "../../thread-list/projects/sortHomeProjectScopes"

/** The cases of all computers, the one first in which something happened last. */
export const useProjectScopes = (): ReadonlyArray<HomeProjectScope> => {
  const projects = useProjects()
  const threads = useThreadShells()
  const { projectGroupingMode } = useHomeListOptions()
  const scopes = buildHomeProjectScopes({ projects, environmentId: null, projectGroupingMode })
  return sortHomeProjectScopes({ scopes, threads, pendingTasks: [], projectSortOrder: "updated_at" })
}
