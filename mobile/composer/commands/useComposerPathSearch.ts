import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { type ProjectEntry, ProjectSearchEntriesInput } from "@quarnix/contracts/workspace/projectEntries"
import * as Schema from "effect/Schema"
import { projectEnvironment } from "../../connection/environmentProjects"
import { useEnvironmentQuery } from "../../connection/useEnvironmentQuery"
import { useSettled } from "../../theme/time/useSettled"

const QUIET_MS = 200
const MOST_ENTRIES = 20

/** Whether a computer accepts the query. Chinese has no spaces, so a whole paragraph after an "@" may be taken for a path. */
const canBeAsked = Schema.is(ProjectSearchEntriesInput.fields.query)

const NONE: ReadonlyArray<ProjectEntry> = []

interface PathSearch {
  readonly environmentId: EnvironmentId | null
  /** The case's folder on the computer. */
  readonly cwd: string | null
  readonly query: string | null
}

/** Files of a case whose path holds what is typed. */
export const useComposerPathSearch = ({ cwd, environmentId, query }: PathSearch) => {
  const wanted = query?.trim() ?? ""
  const typed = canBeAsked(wanted) ? wanted : ""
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
