import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { compareText } from "@quarnix/client-runtime/state/threads/compareDateTimeStrings"
import { getThreadSortTimestamp, type ThreadSortOrder, toSortableTimestamp } from "../order/threadOrder"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import type { HomeProjectScope } from "./projectGroups"

/** The case in which something happened last comes first; one without conversations goes by its own time. */
export const sortHomeProjectScopes = ({
  pendingTasks,
  projectSortOrder,
  scopes,
  threads
}: {
  readonly scopes: ReadonlyArray<HomeProjectScope>
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly pendingTasks: ReadonlyArray<PendingNewTask>
  readonly projectSortOrder: ThreadSortOrder
}): ReadonlyArray<HomeProjectScope> => {
  const latest = new Map<string, number>()
  const record = (project: Pick<PendingNewTask, "environmentId" | "projectId">, time: number) => {
    const key = scopedProjectKey(project.environmentId, project.projectId)
    latest.set(key, Math.max(time, latest.get(key) ?? -Infinity))
  }
  for (const thread of threads) {
    if (thread.archivedAt === null) record(thread, getThreadSortTimestamp(thread, projectSortOrder))
  }
  for (const task of pendingTasks) record(task, toSortableTimestamp(task.createdAt) ?? -Infinity)

  const timeOf = ({ projectRefs, projects }: HomeProjectScope) => {
    const activity = Math.max(
      ...projectRefs.map(
        ({ environmentId, projectId }) => latest.get(scopedProjectKey(environmentId, projectId)) ?? -Infinity
      )
    )
    if (activity > -Infinity) return activity
    const ownTimes = projects.map(({ createdAt, updatedAt }) =>
      projectSortOrder === "created_at"
        ? toSortableTimestamp(createdAt)
        : (toSortableTimestamp(updatedAt) ?? toSortableTimestamp(createdAt))
    )
    return Math.max(...ownTimes.map((time) => time ?? -Infinity))
  }
  const times = new Map(scopes.map((scope) => [scope, timeOf(scope)]))
  const newestFirst = (a: HomeProjectScope, b: HomeProjectScope) => {
    const [first, second] = [times.get(a)!, times.get(b)!]
    return first === second ? 0 : second > first ? 1 : -1
  }
  return scopes.toSorted(
    (a, b) => newestFirst(a, b) || compareText(a.title, b.title) || compareText(a.key, b.key)
  )
}
