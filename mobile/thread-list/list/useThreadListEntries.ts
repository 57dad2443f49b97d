import { useAtomValue } from "@effect/atom-react/Hooks"
import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useState } from "react"
import { useAlarm } from "../../theme/useAlarm"
import { useNow } from "../../theme/useNow"
import { leavingThreadsAtom } from "../actions/leavingThreads"
import { getPendingThreadOrder, pendingThreadOrderAtom, shelfRulesAtom } from "../order/pendingThreadOrder"
import { rowId } from "../order/threadMoves"
import { createThreadListBuilder, type ThreadListV2ListItem } from "../sections/threadListEntries"
import { filterThreads } from "../sections/threadSections"
import { resolveConversationStatus } from "../status/conversationStatus"
import { matchesStatusFilter, type ThreadStatusFilter } from "../status/statusFilter"
import { usePendingNewTasks } from "../tasks/pendingTaskCells"

export interface ThreadListScope {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  /** Null for all cases. */
  readonly projectFilter: ScopedProjectRef | null
  readonly statusFilter: ThreadStatusFilter
  readonly searchQuery: string
  readonly matchedThreadKeys: ReadonlySet<string>
}

const includes = (text: string, query: string) =>
  text.toLocaleLowerCase().includes(query.trim().toLocaleLowerCase())

/** The lines of a list, and the moment for which they hold. */
export const useThreadListEntries = ({
  matchedThreadKeys,
  projectFilter,
  searchQuery,
  statusFilter,
  threads
}: ThreadListScope): { readonly entries: ReadonlyArray<ThreadListV2ListItem>; readonly now: string } => {
  const minute = useNow()
  const [wokenAt, setWokenAt] = useState(0)
  const now = new Date(Math.max(minute, wokenAt)).toISOString()
  const rules = useAtomValue(shelfRulesAtom)
  const pendingOrder = useAtomValue(pendingThreadOrderAtom)
  const leaving = useAtomValue(leavingThreadsAtom)
  const tasks = usePendingNewTasks()
  const [build] = useState(createThreadListBuilder)

  const isShown = (thread: ScopedThreadShell) =>
    matchesStatusFilter(resolveConversationStatus(thread), statusFilter) &&
    leaving.get(rowId(thread)) !== "gone"
  const found = filterThreads(threads, {
    projectRefs: projectFilter && [projectFilter],
    searchQuery,
    matchedThreadKeys
  })
  const isScoped = (task: (typeof tasks)[number]) =>
    projectFilter === null ||
    scopedProjectKey(projectFilter.environmentId, projectFilter.projectId) ===
      scopedProjectKey(task.environmentId, task.projectId)
  const { entries, nextSnoozeWakeAt } = build(
    statusFilter === "all" && leaving.size === 0 ? found : found.filter(isShown),
    {
      ...rules,
      now,
      pendingOrder,
      stewardFirst: projectFilter !== null,
      pendingTasks:
        statusFilter === "all"
          ? tasks.filter((task) => isScoped(task) && includes(task.title, searchQuery))
          : []
    }
  )
  useAlarm(nextSnoozeWakeAt, () => {
    // A section that has changed ends an order that was shown ahead.
    getPendingThreadOrder()
    setWokenAt(Date.now())
  })
  return { entries, now }
}
