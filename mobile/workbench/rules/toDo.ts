import { dayNumber, mondayOf } from "./days"
import {
  compareByDate,
  compareWithinDay,
  WORKBENCH_REVIEW_LOOKBACK_DAYS,
  type WorkbenchItem
} from "./workbenchItems"

// What waits for the lawyer.

/** A deadline that is so near is urgent. */
export const WORKBENCH_URGENT_DEADLINE_DAYS = 3

const isDeadline = ({ eventKind, tag }: WorkbenchItem): boolean => eventKind === "deadline" || tag === "期限"

/** To-dos, deadlines, and what took place lately and nobody has ticked. */
const needsAction = (item: WorkbenchItem, now: number): boolean => {
  if (item.kind === "task" || isDeadline(item)) return true
  const day = dayNumber(item.date)
  return day !== null && day < now && day >= now - WORKBENCH_REVIEW_LOOKBACK_DAYS
}

/** One that has just been ticked stays for as long as that can be taken back. */
const isOpen = ({ completed, id }: WorkbenchItem, keepId: string | null): boolean =>
  !completed || id === keepId

/** What is late comes first. */
export const workbenchActionItems = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  keepId: string | null
): ReadonlyArray<WorkbenchItem> => {
  const now = dayNumber(today)
  if (now === null) return []
  return items.filter((item) => isOpen(item, keepId) && needsAction(item, now)).toSorted(compareByDate)
}

export interface WorkbenchTodoGroups {
  readonly urgent: ReadonlyArray<WorkbenchItem>
  readonly recent: ReadonlyArray<WorkbenchItem>
  readonly undated: ReadonlyArray<WorkbenchItem>
}

export const allTodoItems = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  keepId: string | null
): WorkbenchTodoGroups => {
  const now = dayNumber(today) ?? 0
  const isUrgent = (item: WorkbenchItem) => {
    const day = dayNumber(item.date)!
    return day < now || (item.eventKind === "deadline" && day <= now + WORKBENCH_URGENT_DEADLINE_DAYS)
  }
  const all = workbenchActionItems(items, today, keepId)
  const dated = all.filter(({ date }) => date !== null)
  return {
    urgent: dated.filter(isUrgent),
    recent: dated.filter((item) => !isUrgent(item)),
    undated: all.filter(({ date }) => date === null).toSorted(compareWithinDay)
  }
}

export type WorkbenchTodoFilter = "all" | "overdue" | "thisWeek" | "undated"

const passes = (filter: WorkbenchTodoFilter, { date }: WorkbenchItem, today: string): boolean => {
  if (filter === "all") return true
  const [day, now] = [dayNumber(date), dayNumber(today)]
  if (day === null || now === null) return filter === "undated" && day === null
  if (filter === "overdue") return day < now
  return filter === "thisWeek" && day >= now && day < mondayOf(now) + 7
}

export const filterTodoGroups = (
  { recent, undated, urgent }: WorkbenchTodoGroups,
  filter: WorkbenchTodoFilter,
  today: string
): WorkbenchTodoGroups => {
  const passing = (items: ReadonlyArray<WorkbenchItem>) => items.filter((item) => passes(filter, item, today))
  return { urgent: passing(urgent), recent: passing(recent), undated: passing(undated) }
}

export type WorkbenchTodoCounts = Readonly<Record<WorkbenchTodoFilter, number>>

/** What has just been ticked no longer counts. */
export const todoCounts = (
  { recent, undated, urgent }: WorkbenchTodoGroups,
  today: string
): WorkbenchTodoCounts => {
  const open = [...urgent, ...recent, ...undated].filter(({ completed }) => !completed)
  const count = (filter: WorkbenchTodoFilter) => open.filter((item) => passes(filter, item, today)).length
  return {
    all: open.length,
    overdue: count("overdue"),
    thisWeek: count("thisWeek"),
    undated: count("undated")
  }
}

export const todoSummary = (
  { all, overdue, thisWeek }: WorkbenchTodoCounts,
  isOfOneCase: boolean
): string => {
  if (isOfOneCase) return `本案 ${all} 件`
  return [
    `${all} 件`,
    ...(overdue > 0 ? [`${overdue} 件逾期`] : []),
    ...(thisWeek > 0 ? [`${thisWeek} 件本周到期`] : [])
  ].join(" · ")
}
