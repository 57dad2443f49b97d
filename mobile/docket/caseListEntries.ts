import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { compareNames } from "@quarnix/shared/compareNames"
import { compareText } from "@quarnix/shared/compareText"
import { type NamedProject, ownTitle } from "../connection/caseNames"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { activityTime } from "./conversationStatus"
import { timeOf } from "./threadOrder"

/** A case of one computer, with what its conversations say of it. */
export interface CaseListEntry extends Pick<NamedProject, "parts" | "title"> {
  readonly environmentId: EnvironmentId
  readonly projectId: ProjectId
  /** The number of conversations, without the archived ones. */
  readonly threadCount: number
  readonly latestActivityAt: string | null
}

export const caseEntryKey = (of: { readonly environmentId: string; readonly projectId: string }): string =>
  `${of.environmentId}:${of.projectId}`

/** The case with the latest activity first. */
export const buildCaseListEntries = ({
  projects,
  threads
}: {
  readonly projects: ReadonlyArray<NamedProject>
  readonly threads: ReadonlyArray<ScopedThreadShell>
}): ReadonlyArray<CaseListEntry> => {
  const activity = new Map<string, { count: number; latest: string | null }>()
  for (const thread of threads) {
    if (thread.archivedAt !== null) continue
    const known = activity.get(caseEntryKey(thread)) ?? { count: 0, latest: null }
    const time = activityTime(thread)
    activity.set(caseEntryKey(thread), {
      count: known.count + 1,
      latest: timeOf(time) > timeOf(known.latest) ? time : known.latest
    })
  }
  return projects
    .filter(({ id }) => id !== WORKBENCH_PROJECT_ID)
    .map(({ environmentId, id: projectId, parts, title }) => {
      const { count = 0, latest = null } = activity.get(caseEntryKey({ environmentId, projectId })) ?? {}
      return {
        environmentId,
        projectId,
        title,
        ...(parts && { parts }),
        threadCount: count,
        latestActivityAt: latest
      }
    })
    .toSorted(
      (a, b) =>
        timeOf(b.latestActivityAt) - timeOf(a.latestActivityAt) ||
        compareNames(ownTitle(a), ownTitle(b)) ||
        compareText(a.environmentId, b.environmentId)
    )
}
