import {
  type CalendarDate,
  lastOfWeek,
  monthDayLabel,
  addDays,
  weekdayLabel,
  withWeekday
} from "../../theme/time/calendarDate"
import { WORKBENCH_URGENT_DEADLINE_DAYS } from "./toDo"
import { isItemOverdue } from "./tones"
import {
  collectWorkbenchItems,
  compareByDate,
  WORKBENCH_REVIEW_LOOKBACK_DAYS,
  type WorkbenchItem,
  type WorkbenchSource
} from "./workbenchItems"

// The days around today: what presses, the week that comes, and what has no date.

const WORKBENCH_UPCOMING_DAYS = 7

export interface WorkbenchSections {
  /** Late, still to be reviewed, or a deadline within days. */
  readonly urgent: ReadonlyArray<WorkbenchItem>
  readonly upcoming: ReadonlyArray<{
    readonly date: CalendarDate
    readonly label: string
    readonly items: ReadonlyArray<WorkbenchItem>
  }>
  readonly undatedTasks: ReadonlyArray<WorkbenchItem>
  readonly undatedTotal: number
}

export const dayGroupLabel = (date: CalendarDate, today: CalendarDate): string => {
  if (date === today) return "今天"
  return date === addDays(today, 1) ? "明天" : withWeekday(monthDayLabel(date), date)
}

/** The day of the month, and beside it how near that is. */
export const dayHeaderParts = (date: CalendarDate, today: CalendarDate) => {
  const weekday = weekdayLabel(date)
  const near = date === addDays(today, 1) ? `明天 · ${weekday}` : weekday
  return { day: String(Number(date.slice(8))), label: date === today ? "今天" : near }
}

/**
 * Sorts items into sections. Completed items stay in their section. Items further ahead are left out, and so are events that
 * ended long ago.
 */
export const buildWorkbenchSections = (
  sources: ReadonlyArray<WorkbenchSource>,
  today: CalendarDate
): WorkbenchSections => {
  const oldest = addDays(today, -WORKBENCH_REVIEW_LOOKBACK_DAYS)
  const soon = addDays(today, WORKBENCH_URGENT_DEADLINE_DAYS)
  const end = addDays(today, WORKBENCH_UPCOMING_DAYS)
  const isUrgent = ({ date, eventKind, kind, showCheckbox }: WorkbenchItem) => {
    if (date === null) return false
    if (date >= today) return eventKind === "deadline" && date <= soon
    return kind === "task" || (date >= oldest && (showCheckbox || eventKind === "deadline"))
  }
  const items = collectWorkbenchItems(sources, today)
  const upcoming = items.filter(
    (item) => item.date !== null && item.date >= today && item.date < end && !isUrgent(item)
  )
  const undatedTasks = items.filter(({ date }) => date === null)
  return {
    urgent: items.filter(isUrgent),
    upcoming: Array.from(
      Map.groupBy(upcoming, ({ date }) => date!),
      ([date, ofDay]) => ({ date, label: dayGroupLabel(date, today), items: ofDay })
    ),
    undatedTasks,
    undatedTotal: undatedTasks.length
  }
}

const datedItems = ({ upcoming, urgent }: WorkbenchSections): ReadonlyArray<WorkbenchItem> => [
  ...urgent,
  ...upcoming.flatMap(({ items }) => items)
]

/** The items of one day for its card. Today's card begins with items that are late. */
export const workbenchDayCardModel = (
  sections: WorkbenchSections,
  selectedDate: CalendarDate,
  today: CalendarDate
) => {
  const all = datedItems(sections)
  const sunday = lastOfWeek(today)
  const monday = addDays(sunday, -6)
  const openThisWeek = (tag: string) =>
    all.filter((item) => !item.completed && item.tag === tag && item.date! >= monday && item.date! <= sunday)
      .length
  const isToday = selectedDate === today
  const items = all
    .filter((item) => item.date === selectedDate || (isToday && isItemOverdue(item, today)))
    .toSorted(compareByDate)
  const open = items.filter(({ completed }) => !completed).length
  const ofToday = open > 0 ? `今天 · ${open} 件要处理` : "今天 · 暂无待处理"
  return {
    headerTitle: isToday ? ofToday : `${monthDayLabel(selectedDate)} · ${items.length} 件安排`,
    statsLabel: `本周开庭 ${openThisWeek("开庭")} · 期限 ${openThisWeek("期限")}`,
    items,
    emptyText: isToday ? "今天没有紧急排期，点上方日期可看本周安排" : "当天没有排期安排"
  }
}

/** Groups dated items by day. Items from earlier days are listed first under today, because they have to be dealt with now. */
export const displayGroups = (sections: WorkbenchSections, today: CalendarDate) => {
  const byDay = Map.groupBy(datedItems(sections).toSorted(compareByDate), ({ date }) =>
    date! < today ? today : date!
  )
  return Array.from(byDay, ([date, items]) => ({ date, ...dayHeaderParts(date, today), items }))
}
