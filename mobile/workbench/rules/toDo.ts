import { type CalendarDate, addDays } from "../../theme/time/calendarDate"
import { compareByDate, WORKBENCH_REVIEW_LOOKBACK_DAYS, type WorkbenchItem } from "./workbenchItems"

// What waits for the lawyer.

/** A deadline is urgent if it is no more than this many days away. */
export const WORKBENCH_URGENT_DEADLINE_DAYS = 3

/** What a screen remembers of the last touches. */
export interface Ticked {
  /**
   * The items that were touched, by their ids. They stay in their places although they may be done: nothing moves under the
   * finger.
   */
  readonly kept: ReadonlyMap<string, WorkbenchItem>
  /** The id of the item whose tick can still be taken back. */
  readonly undoId: string | null
}

export const NOTHING_TICKED: Ticked = { kept: new Map(), undoId: null }

export const oldestToReview = (today: CalendarDate): CalendarDate =>
  addDays(today, -WORKBENCH_REVIEW_LOOKBACK_DAYS)

/** Whether a date that nobody can tick is over. It would otherwise stay for ever, above what is due today. */
export const isBygone = (
  { date, eventKind, showCheckbox }: WorkbenchItem,
  today: CalendarDate,
  oldest = oldestToReview(today)
): boolean => !showCheckbox && date !== null && date < (eventKind === "deadline" ? oldest : today)

/** What is to be done: to-dos, deadlines, what took place lately and has not been ticked, and what has no readable date. */
export const needsAction = (today: CalendarDate): ((item: WorkbenchItem) => boolean) => {
  const oldest = oldestToReview(today)
  return (item) => {
    const { date, eventKind, kind, showCheckbox } = item
    if (kind === "task" || date === null) return true
    if (eventKind === "deadline") return !isBygone(item, today, oldest)
    return showCheckbox && date < today && date >= oldest
  }
}

/** Adds the kept items that are missing: some computers no longer list what is done. */
export const withKept = (
  items: ReadonlyArray<WorkbenchItem>,
  kept: Ticked["kept"]
): ReadonlyArray<WorkbenchItem> => {
  if (kept.size === 0) return items
  const listed = new Set(items.map(({ id }) => id))
  const unlisted = [...kept.values()].filter(({ id }) => !listed.has(id))
  return unlisted.length === 0 ? items : [...items, ...unlisted].toSorted(compareByDate)
}

/** What is to be done, the earliest first. */
export const workbenchActionItems = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  kept: Ticked["kept"]
): ReadonlyArray<WorkbenchItem> => {
  const isToDo = needsAction(today)
  return withKept(items, kept)
    .filter((item) => (!item.completed || kept.has(item.id)) && isToDo(item))
    .toSorted(compareByDate)
}

export interface WorkbenchTodoGroups {
  readonly urgent: ReadonlyArray<WorkbenchItem>
  readonly recent: ReadonlyArray<WorkbenchItem>
  readonly undated: ReadonlyArray<WorkbenchItem>
}

export const allTodoItems = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  kept: Ticked["kept"]
): WorkbenchTodoGroups => {
  const soon = addDays(today, WORKBENCH_URGENT_DEADLINE_DAYS)
  const groupOf = ({ date, eventKind }: WorkbenchItem): keyof WorkbenchTodoGroups => {
    if (date === null) return "undated"
    return date < today || (eventKind === "deadline" && date <= soon) ? "urgent" : "recent"
  }
  const groups = { urgent: [], recent: [], undated: [] } as Record<
    keyof WorkbenchTodoGroups,
    Array<WorkbenchItem>
  >
  for (const item of workbenchActionItems(items, today, kept)) groups[groupOf(item)].push(item)
  return groups
}

export type WorkbenchTodoFilter = "all" | "overdue" | "thisWeek" | "undated"

/** The days by which the filters tell what is overdue, and what is due this week. */
interface WorkbenchTodoDays {
  readonly today: CalendarDate
  readonly lastOfWeek: CalendarDate
}

const passing = (
  items: ReadonlyArray<WorkbenchItem>,
  filter: WorkbenchTodoFilter,
  { lastOfWeek, today }: WorkbenchTodoDays
): ReadonlyArray<WorkbenchItem> => {
  if (filter === "all") return items
  return items.filter(({ date }) => {
    if (date === null) return filter === "undated"
    if (filter === "overdue") return date < today
    return filter === "thisWeek" && date >= today && date <= lastOfWeek
  })
}

export const filterTodoGroups = (
  { recent, undated, urgent }: WorkbenchTodoGroups,
  filter: WorkbenchTodoFilter,
  days: WorkbenchTodoDays
): WorkbenchTodoGroups => ({
  urgent: passing(urgent, filter, days),
  recent: passing(recent, filter, days),
  undated: passing(undated, filter, days)
})

type WorkbenchTodoCounts = Readonly<Record<WorkbenchTodoFilter, number>>

/** How many items pass each filter. What has just been ticked no longer counts. */
export const todoCounts = (
  { recent, undated, urgent }: WorkbenchTodoGroups,
  days: WorkbenchTodoDays
): WorkbenchTodoCounts => {
  const open = [...urgent, ...recent, ...undated].filter(({ completed }) => !completed)
  const count = (filter: WorkbenchTodoFilter) => passing(open, filter, days).length
  return {
    all: open.length,
    overdue: count("overdue"),
    thisWeek: count("thisWeek"),
    undated: count("undated")
  }
}

export const todoSubrowText = (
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
