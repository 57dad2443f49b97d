import type { ProjectId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { SidebarProjectSortOrder } from "@quarnix/contracts/settings/clientSettings"
import { compareText } from "@quarnix/shared/compareText"
import { toSortableTimestamp } from "./sortableTimestamp.ts"

/** A thread from a list says when the user last spoke. A whole thread has the messages instead. */
interface SortableThread extends Pick<OrchestrationThread, "createdAt" | "id" | "updatedAt"> {
  readonly latestUserMessageAt?: string | null
  readonly messages?: OrchestrationThread["messages"]
}

/** All but "created_at" go by when the user last spoke. */
export type ThreadSortOrder = SidebarProjectSortOrder

const firstMoment = (...times: ReadonlyArray<string | null | undefined>): number =>
  times.map(toSortableTimestamp).find((moment) => moment !== null) ?? -Infinity

const lastSpokenAt = ({ createdAt, latestUserMessageAt, messages = [], updatedAt }: SortableThread) => {
  const spoken = messages.reduce(
    (latest, { createdAt: at, role }) =>
      role === "user" ? Math.max(latest, toSortableTimestamp(at) ?? -Infinity) : latest,
    -Infinity
  )
  return (
    toSortableTimestamp(latestUserMessageAt) ??
    (spoken === -Infinity ? firstMoment(updatedAt, createdAt) : spoken)
  )
}

/** Milliseconds since the epoch; a thread without any time lies before all others. */
export const getThreadSortTimestamp = (thread: SortableThread, order: ThreadSortOrder): number =>
  order === "created_at" ? firstMoment(thread.createdAt, thread.updatedAt) : lastSpokenAt(thread)

/** Sorts the newest thread first. */
export const sortThreads = <A extends SortableThread>(
  threads: ReadonlyArray<A>,
  order: ThreadSortOrder
): ReadonlyArray<A> => {
  const times = new Map(threads.map((thread) => [thread, getThreadSortTimestamp(thread, order)]))
  // For two threads without a time the difference is NaN, and their ids decide.
  return threads.toSorted((a, b) => times.get(b)! - times.get(a)! || compareText(b.id, a.id))
}

/** The project's newest thread that is not archived. */
export const getLatestThreadForProject = <
  A extends SortableThread & Pick<OrchestrationThread, "archivedAt" | "projectId">
>(
  threads: ReadonlyArray<A>,
  projectId: ProjectId,
  order: ThreadSortOrder
): A | null =>
  sortThreads(
    threads.filter((thread) => thread.projectId === projectId && thread.archivedAt === null),
    order
  )[0] ?? null
