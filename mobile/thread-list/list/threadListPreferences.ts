import { boolean, type Chosen, definePreferences, oneOf } from "../../persistence/preferences/preferences"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import type { ProjectGroupingMode } from "../projects/projectGroups"
import { THREAD_STATUS_FILTERS, type ThreadStatusFilter } from "../status/statusFilter"

const fields = {
  threadListStatusFilter: oneOf(...THREAD_STATUS_FILTERS),
  projectGroupingMode: oneOf("repository", "repository_path", "separate"),
  /** What older installations have in place of `projectGroupingMode`. */
  projectGroupingEnabled: boolean
}

const threadListPreferences = definePreferences(fields)

const resolveMobileProjectGroupingSettings = ({
  projectGroupingEnabled,
  projectGroupingMode
}: Chosen<typeof fields>): ProjectGroupingMode =>
  projectGroupingMode ?? (projectGroupingEnabled === false ? "separate" : "repository")

/** The lists of all cases share the filter, and open with it again. */
export const useHomeListOptions = () => {
  const chosen = usePreferences(threadListPreferences) ?? {}
  return {
    statusFilter: chosen.threadListStatusFilter ?? "all",
    projectGroupingMode: resolveMobileProjectGroupingSettings(chosen),
    setStatusFilter: (threadListStatusFilter: ThreadStatusFilter) =>
      choose(threadListPreferences, { threadListStatusFilter })
  }
}
