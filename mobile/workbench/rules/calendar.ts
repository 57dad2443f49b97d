import { type CalendarDate, mondayOf, plusDays, shortWeekday } from "../../theme/time/calendarDate"
import { itemTone, WORKBENCH_TONE_ORDER, type WorkbenchTone } from "./tones"
import { compareWithinDay, type WorkbenchItem } from "./workbenchItems"

// The days on view, from Monday on.

const WEEK_DAYS = 7

const MONTH_DAYS = 35

const WORKBENCH_WEEK_DOT_LIMIT = 3

interface WorkbenchDateRange {
  readonly firstDay: CalendarDate
  readonly days: number
  /** YYYY-MM of the month on view: days of its neighbours are dimmed. */
  readonly monthPrefix: string | null
}

export const weekRangeForDate = (date: CalendarDate): WorkbenchDateRange => ({
  firstDay: mondayOf(date),
  days: WEEK_DAYS,
  monthPrefix: null
})

/** Five weeks of the date's month. Where it needs six, those that hold the date. */
export const monthGridRange = (date: CalendarDate): WorkbenchDateRange => {
  const monthPrefix = date.slice(0, 7)
  const firstDay = mondayOf(`${monthPrefix}-01`)
  return {
    firstDay: date < plusDays(firstDay, MONTH_DAYS) ? firstDay : plusDays(firstDay, WEEK_DAYS),
    days: MONTH_DAYS,
    monthPrefix
  }
}

export interface WorkbenchWeekDay {
  readonly date: string
  /** One character. */
  readonly weekday: string
  readonly day: number
  readonly isToday: boolean
  readonly dots: ReadonlyArray<WorkbenchTone>
}

/** What is open on each day, in the order of urgency. */
export const weekDots = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  { days, firstDay }: WorkbenchDateRange
): ReadonlyArray<WorkbenchWeekDay> => {
  const tones = new Map(
    Array.from({ length: days }, (_, index) => [plusDays(firstDay, index), new Set<WorkbenchTone>()])
  )
  for (const item of items) {
    if (!item.completed && item.date !== null) tones.get(item.date)?.add(itemTone(item, today))
  }
  return [...tones].map(([date, ofDay]) => ({
    date,
    weekday: shortWeekday(date),
    day: Number(date.slice(8)),
    isToday: date === today,
    dots: WORKBENCH_TONE_ORDER.filter((tone) => ofDay.has(tone)).slice(0, WORKBENCH_WEEK_DOT_LIMIT)
  }))
}

export const workbenchDayScheduleItems = (
  items: ReadonlyArray<WorkbenchItem>,
  date: string
): ReadonlyArray<WorkbenchItem> => items.filter((item) => item.date === date).toSorted(compareWithinDay)
