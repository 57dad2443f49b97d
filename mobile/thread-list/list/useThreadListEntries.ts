import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { textFinder } from "@quarnix/shared/textFinder"
import { useState } from "react"
import { resolveConversationStatus } from "../../docket/conversationStatus"
import { useAlarm } from "../../theme/time/useAlarm"
import { shelfRulesAtom } from "../order/orderedSection"
import { createThreadListBuilder, type ThreadListV2ListItem } from "../sections/threadListEntries"
import { filterThreads } from "../sections/threadSections"
import { matchesStatusFilter, type ThreadStatusFilter } from "../status/statusFilter"
import { usePendingNewTasks } from "../tasks/pendingTaskCells"
import { useWakingNow } from "./useWakingNow"

/** One computer, or one case with all its folders. Null for all. */
export interface ListNarrowing {
  readonly environmentId: EnvironmentId | null
  readonly projectRefs: ReadonlyArray<ScopedProjectRef> | null
}

const ALL: ListNarrowing = { environmentId: null, projectRefs: null }

interface ThreadListScope {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  /** Null for all cases. */
  readonly projectFilter: ScopedProjectRef | null
  /** Chosen by the user within the list. */
  readonly narrowedTo?: ListNarrowing | undefined
  readonly statusFilter: ThreadStatusFilter
  readonly searchQuery: string
  readonly matchedThreadKeys: ReadonlySet<string>
}

/** The lines of a list, and the moment for which they hold. */
export const useThreadListEntries = ({
  matchedThreadKeys,
  narrowedTo = ALL,
  projectFilter,
  searchQuery,
  statusFilter,
  threads
}: ThreadListScope): { readonly entries: ReadonlyArray<ThreadListV2ListItem>; readonly now: string } => {
  const { now, onWake } = useWakingNow()
  const rules = useAtomValue(shelfRulesAtom)
  const tasks = usePendingNewTasks()
  const [build] = useState(createThreadListBuilder)

  const isShown = (thread: ScopedThreadShell) =>
    matchesStatusFilter(resolveConversationStatus(thread), statusFilter)
  const projectRefs = projectFilter === null ? narrowedTo.projectRefs : [projectFilter]
  const found = filterThreads(threads, {
    environmentId: narrowedTo.environmentId,
    projectRefs,
    searchQuery,
    matchedThreadKeys
  })
  const finds = textFinder(searchQuery)
  const isScoped = ({ environmentId, projectId }: (typeof tasks)[number]) =>
    (narrowedTo.environmentId ?? environmentId) === environmentId &&
    (projectRefs === null ||
      projectRefs.some((ref) => ref.environmentId === environmentId && ref.projectId === projectId))
  const { entries, nextSnoozeWakeAt } = build(statusFilter === "all" ? found : found.filter(isShown), {
    ...rules,
    now,
    stewardFirst: projectFilter !== null,
    pendingTasks: statusFilter === "all" ? tasks.filter((task) => isScoped(task) && finds(task.title)) : []
  })
  useAlarm(nextSnoozeWakeAt, onWake)
  return { entries, now }
}
