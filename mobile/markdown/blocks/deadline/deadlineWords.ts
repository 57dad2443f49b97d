import {
  type CalendarDate,
  dayNumber,
  isCalendarDate,
  addDays,
  plusMonths,
  yearOf
} from "../../../theme/time/calendarDate"
import { plainDeadline } from "./plainDeadline"

// What a deadline names: days, and periods that end on one.

// Groups without names: those of `matchAll` are missing in the phone's engine.
const DAY =
  "(?:(\\d{4}|[明次来去])年)?(?<!\\d)(\\d{1,2})月(?:(\\d{1,2})(?![\\d天])[日号]?|[底末])" +
  "|(?<!\\d)(\\d{4})[-./](\\d{1,2})[-./](\\d{1,2})(?!\\d)"
const LENGTH = "(\\d{1,3})(年|个月|个?(?:工作|自然|日历)?[日天]|个?(?:周(?![岁年])|星期|礼拜))"
const PART = new RegExp(`${DAY}|(?<!\\d)(?:${LENGTH}零?)+`, "g")
const LENGTHS = new RegExp(LENGTH, "g")

/** What stands around a day or a period. */
interface Context {
  /** Everything since the one before it. */
  readonly gap: string
  /** Of its own clause. */
  readonly before: string
  readonly after: string
  /** The one before it stands in the same clause. */
  readonly isJoined: boolean
}

export interface NamedDay extends Context {
  readonly kind: "day"
  /** Null for a day that there is not, such as the 30th of February. */
  readonly date: CalendarDate | null
}

export interface NamedPeriod extends Context {
  readonly kind: "period"
  readonly months: number
  readonly days: number
  /** How many of the days are working days. */
  readonly workdays: number
}

const lengthOf = (words: string): Pick<NamedPeriod, "days" | "months" | "workdays"> => {
  let months = 0
  let days = 0
  let workdays = 0
  for (const [, count, unit = ""] of words.matchAll(LENGTHS)) {
    if (unit === "年") months += 12 * Number(count)
    else if (unit === "个月") months += Number(count)
    else days += Number(count) * (/[日天]/.test(unit) ? 1 : 7)
    if (unit.includes("工作")) workdays += Number(count)
  }
  return { months, days, workdays }
}

/** Without a day it is the last of the month. */
const dateText = (year: number, month: string, day: string | undefined): string => {
  const dateOf = (dayOfMonth: string) =>
    [String(year).padStart(4, "0"), month.padStart(2, "0"), dayOfMonth.padStart(2, "0")].join("-")
  if (day !== undefined) return dateOf(day)
  const first = dateOf("01")
  return isCalendarDate(first) ? addDays(plusMonths(first, 1), -1) : first
}

/** Words of late December may be read in the new year; by spring, "12月31日前" is the next one. */
const LAST_YEAR_DAYS = 60

/** Without its year, a day is the one nearest to today, or of the year that the words gave a day before it. */
const nearestDay = (
  month: string,
  day: string | undefined,
  today: CalendarDate,
  dated: CalendarDate | undefined
): CalendarDate | null => {
  const near = dated ?? today
  const distance = (date: CalendarDate) => Math.abs(dayNumber(date) - dayNumber(near))
  const [last, ...others] = [-1, 0, 1].map((years) => dateText(yearOf(near) + years, month, day))
  const isFresh = dated === undefined && isCalendarDate(last!) && distance(last) <= LAST_YEAR_DAYS
  const dates = (isFresh ? [last, ...others] : others).filter(isCalendarDate)
  return dates.toSorted((one, other) => distance(one) - distance(other))[0] ?? null
}

const BETWEEN_CLAUSES = /[,。;!()、]/

/** The days and periods that a phrase names, in its order. */
export const readDeadlineWords = (
  phrase: string,
  today: CalendarDate
): ReadonlyArray<NamedDay | NamedPeriod> => {
  const text = plainDeadline(phrase)
  let read = 0
  let dated: CalendarDate | undefined
  return Array.from(text.matchAll(PART), (match) => {
    const [words, chineseYear, chineseMonth, chineseDay, isoYear, isoMonth, isoDay] = match
    const { index } = match
    const end = index + words.length
    const gap = text.slice(read, index)
    const context: Context = {
      gap,
      before: text.slice(0, index).split(BETWEEN_CLAUSES).at(-1)!,
      after: text.slice(end).split(BETWEEN_CLAUSES)[0]!,
      isJoined: read > 0 && !BETWEEN_CLAUSES.test(gap)
    }
    read = end
    const month = chineseMonth ?? isoMonth
    if (month === undefined) return { ...context, kind: "period", ...lengthOf(words) }

    const year = chineseYear ?? isoYear
    const day = chineseDay ?? isoDay
    if (year === undefined) return { ...context, kind: "day", date: nearestDay(month, day, today, dated) }
    const date = dateText(Number(year), month, day)
    if (!isCalendarDate(date)) return { ...context, kind: "day", date: null }
    dated = date
    return { ...context, kind: "day", date }
  })
}
