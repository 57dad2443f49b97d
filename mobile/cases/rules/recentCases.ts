import type { CaseListEntry } from "../../docket/caseListEntries"
import { formatCaseThreadTime } from "../../docket/conversationStatus"
import { timeOf } from "../../docket/threadOrder"
import type { CaseNextEvent } from "./caseSchedule"

// Above the list of a wide phone stand the cases that were worked on last.

const CASE_RECENT_MIN_CASES = 2
const CASE_RECENT_LIMIT = 3
/** In points. A narrower page has no room for cards beside each other. */
const CASE_RECENT_MIN_CONTENT_WIDTH = 400

export const shouldShowRecentCases = ({
  caseCount,
  contentWidth,
  sideStrip
}: {
  readonly caseCount: number
  readonly contentWidth: number
  readonly sideStrip: boolean
}): boolean =>
  caseCount >= CASE_RECENT_MIN_CASES && !sideStrip && contentWidth >= CASE_RECENT_MIN_CONTENT_WIDTH

export const selectRecentCases = <Entry extends Pick<CaseListEntry, "latestActivityAt">>(
  entries: ReadonlyArray<Entry>
): ReadonlyArray<Entry> =>
  entries.length < CASE_RECENT_MIN_CASES
    ? []
    : entries
        .toSorted((a, b) => timeOf(b.latestActivityAt) - timeOf(a.latestActivityAt))
        .slice(0, CASE_RECENT_LIMIT)

export const recentCaseSubline = (
  { latestActivityAt, threadCount }: Pick<CaseListEntry, "latestActivityAt" | "threadCount">,
  next: CaseNextEvent | null,
  now: number
): { readonly text: string; readonly overdue: boolean } => {
  const parts = [
    ...(latestActivityAt === null ? [] : [formatCaseThreadTime(latestActivityAt, now)]),
    ...(next === null ? [] : [`${next.label} ${next.shortTitle}`.trim()])
  ]
  return {
    text: parts.length > 0 ? parts.join(" · ") : `${threadCount} 个会话`,
    overdue: next?.tone === "red"
  }
}
