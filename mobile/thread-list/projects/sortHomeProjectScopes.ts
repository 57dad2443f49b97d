import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { toSortableTimestamp } from "@quarnix/client-runtime/state/threads/sortableTimestamp"
import { getThreadSortTimestamp } from "@quarnix/client-runtime/state/threads/threadSort"
import type { SidebarThreadSortOrder } from "@quarnix/contracts/settings/clientSettings"
import { compareText } from "@quarnix/shared/compareText"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import type { HomeProjectScope } from "./projectGroups"

/** The case in which something was done last stands first. One without conversations goes by its own times. */
export const sortHomeProjectScopes = ({
  pendingTasks,
  projectSortOrder,
  scopes,
  threads
}: {
  readonly scopes: ReadonlyArray<HomeProjectScope>
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly pendingTasks: ReadonlyArray<PendingNewTask>
  readonly projectSortOrder: SidebarThreadSortOrder
}): ReadonlyArray<HomeProjectScope> => {
  const lastDone = new Map<string, number>()
  const did = ({ environmentId, projectId }: PendingNewTask | ScopedThreadShell, moment: number) => {
    const key = scopedProjectKey(environmentId, projectId)
    lastDone.set(key, Math.max(moment, lastDone.get(key) ?? -Infinity))
  }
  for (const thread of threads) {
    if (thread.archivedAt === null) did(thread, getThreadSortTimestamp(thread, projectSortOrder))
  }
  for (const task of pendingTasks) did(task, toSortableTimestamp(task.createdAt) ?? -Infinity)

  const latest = (moments: ReadonlyArray<number>) => Math.max(-Infinity, ...moments)
  const times = new Map(
    scopes.map((scope) => {
      const done = latest(
        scope.projectRefs.map(
          ({ environmentId, projectId }) =>
            lastDone.get(scopedProjectKey(environmentId, projectId)) ?? -Infinity
        )
      )
      const own = scope.projects.map(({ createdAt, updatedAt }) => {
        const changed = projectSortOrder === "created_at" ? null : toSortableTimestamp(updatedAt)
        return changed ?? toSortableTimestamp(createdAt) ?? -Infinity
      })
      return [scope, done === -Infinity ? latest(own) : done]
    })
  )
  return scopes.toSorted(
    (a, b) => times.get(b)! - times.get(a)! || compareText(a.title, b.title) || compareText(a.key, b.key)
  )
}
