import { monthDayLabel, addDays, shortWeekday } from "../../theme/time/calendarDate"
import { itemsOfDay, type WorkbenchItem } from "../../workbench/rules/workbenchItems"

/** What a day's dots stand for, in their order. */
const WEEK_MARKS = ["hearing", "deadline", "task"] as const
export type WeekMark = (typeof WEEK_MARKS)[number]

export interface TodayWeekDay {
  /** YYYY-MM-DD. */
  readonly key: string
  readonly label: string
  readonly dayNum: number
  readonly monthDay: string
  readonly isToday: boolean
  /** The day's open items. Hearings and deadlines come first, because they can't be put off. */
  readonly items: ReadonlyArray<WorkbenchItem>
  readonly marks: ReadonlyArray<WeekMark>
}

export const weekMark = ({ eventKind }: WorkbenchItem): WeekMark =>
  eventKind === "hearing" || eventKind === "deadline" ? eventKind : "task"

const byUrgency = (a: WorkbenchItem, b: WorkbenchItem) =>
  WEEK_MARKS.indexOf(weekMark(a)) - WEEK_MARKS.indexOf(weekMark(b))

const DAYS = 7

/** Today and the six days after it. */
export const weekAhead = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string
): ReadonlyArray<TodayWeekDay> => {
  const open = items.filter(({ completed }) => !completed)
  return Array.from({ length: DAYS }, (_, offset) => {
    const key = addDays(today, offset)
    const ofDay = itemsOfDay(open, key).toSorted(byUrgency)
    const marks = new Set(ofDay.map(weekMark))
    return {
      key,
      label: shortWeekday(key),
      dayNum: Number(key.slice(8)),
      monthDay: monthDayLabel(key),
      isToday: offset === 0,
      items: ofDay,
      marks: WEEK_MARKS.filter((mark) => marks.has(mark))
    }
  })
}
