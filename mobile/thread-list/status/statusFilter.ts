import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { resolveConversationStatus, type ThreadListV2Status } from "../../docket/conversationStatus"

export const THREAD_STATUS_FILTERS = ["all", "attention", "working", "done"] as const
export type ThreadStatusFilter = (typeof THREAD_STATUS_FILTERS)[number]

export const THREAD_STATUS_FILTER_LABEL: Readonly<Record<ThreadStatusFilter, string>> = {
  all: "全部",
  attention: "等你处理",
  working: "运行中",
  done: "已完成"
}

/** A conversation that has failed or was stopped is neither at work nor done. */
const STATUSES: Readonly<Record<Exclude<ThreadStatusFilter, "all">, ReadonlyArray<ThreadListV2Status>>> = {
  attention: ["approval", "input"],
  working: ["working"],
  done: ["ready"]
}

/** The filter that an entry of the filter's menu stands for. Null for any other entry. */
export const threadStatusFilterFromMenuEvent = (event: string): ThreadStatusFilter | null =>
  THREAD_STATUS_FILTERS.find((filter) => filter === event) ?? null

export const matchesStatusFilter = (status: ThreadListV2Status, filter: ThreadStatusFilter): boolean =>
  filter === "all" || STATUSES[filter].includes(status)

export const countByStatusFilter = (
  threads: ReadonlyArray<ScopedThreadShell>
): Readonly<Record<ThreadStatusFilter, number>> => {
  const statuses = threads.map(resolveConversationStatus)
  const count = (filter: ThreadStatusFilter) =>
    statuses.filter((status) => matchesStatusFilter(status, filter)).length
  return {
    all: threads.length,
    attention: count("attention"),
    working: count("working"),
    done: count("done")
  }
}
