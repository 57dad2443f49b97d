import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ProjectEntry } from "@quarnix/contracts/workspace/projectEntries"
import { projectEnvironment } from "../../connection/environmentProjects"
import { useEnvironmentQuery } from "../../connection/useEnvironmentQuery"
import { useSettled } from "../../theme/useSettled"

const QUIET_MS = 200
const MOST_ENTRIES = 20

const NONE: ReadonlyArray<ProjectEntry> = []

interface PathSearch {
  readonly environmentId: EnvironmentId | null
  /** The case's folder on the computer. */
  readonly cwd: string | null
  readonly query: string | null
}

/** Files of a case whose path holds what is typed. */
export const useComposerPathSearch = ({ cwd, environmentId, query }: PathSearch) => {
  const typed = query?.trim() ?? ""
  const settled = useSettled(typed, QUIET_MS)
  const isAsked = environmentId !== null && cwd !== null && typed !== "" && settled !== ""
  const { data, error, isPending, refresh } = useEnvironmentQuery(
    isAsked
      ? projectEnvironment.searchEntries({
          environmentId,
          input: { cwd, query: settled, limit: MOST_ENTRIES }
        })
      : null
  )
  return {
    entries: data?.entries ?? NONE,
    error,
    isPending: isPending || (isAsked && typed !== settled),
    refresh
  }
}
