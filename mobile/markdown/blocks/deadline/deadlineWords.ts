import {
  addDays,
  type CalendarDate,
  dayNumber,
  isCalendarDate,
  lastOfWeek,
  plusMonths,
  shortWeekday,
  yearOf
} from "../../../theme/time/calendarDate"
import { NOTHING_BEFORE } from "./plainDeadline"

// Writes the days that a deadline names as dates: "12月1日前" becomes "2026-12-01前".

/** Without a day, the last day of the month is meant. */
const dateText = (year: number, month: string, day: string | undefined): string => {
  const dateOf = (dayOfMonth: string) =>
    [String(year).padStart(4, "0"), month.padStart(2, "0"), dayOfMonth.padStart(2, "0")].join("-")
  if (day !== undefined) return dateOf(day)
  const first = dateOf("01")
  return isCalendarDate(first) ? addDays(plusMonths(first, 1), -1) : first
}

/** In January, "12月31日前" may be last month's, written before the new year. From spring on, it is the next one. */
const LAST_YEAR_DAYS = 60

/** For a day without a year: the date nearest to `today`, or to `dated`, the last date in the text that had its year. */
const nearestDay = (
  month: string,
  day: string | undefined,
  today: CalendarDate,
  dated: CalendarDate | undefined
): string => {
  const near = dated ?? today
  const distance = (date: CalendarDate) => Math.abs(dayNumber(date) - dayNumber(near))
  const [last, ...others] = [-1, 0, 1].map((years) => dateText(yearOf(near) + years, month, day))
  const isFresh = dated === undefined && isCalendarDate(last!) && distance(last) <= LAST_YEAR_DAYS
  const dates = (isFresh ? [last, ...others] : others).filter(isCalendarDate)
  return dates.toSorted((one, other) => distance(one) - distance(other))[0] ?? ""
}

// "6月底收到" is not matched: it would begin a period on a day that nobody knows.
// The groups have no names, as the phone's engine doesn't pass named groups to `replace`.
const WRITTEN_DAY =
  /(?<![\d.年])(?:(\d{4})[-./](\d{1,2})[-./](\d{1,2})(?![\d.])日?|(?:(\d{4}|[今本明])年)?(\d{1,2})月(?:(\d{1,2})(?:[日号]|(?=前|[,;。()]|$))|[底末](?![^,;。前]*(?:收|送达|领取|生效))))/g

const WEEKDAYS = "一二三四五六日天"

/** "本周", "这周", "下周" or "周五" alone, and the same for months. The group is set only for the next one. */
const THIS_OR_NEXT = `(?:(?<![下再])(?:本|这个?|(下个?))|${NOTHING_BEFORE})`

/** Words that count from the day on which they were written. */
const RELATIVE_DAYS: ReadonlyArray<
  readonly [words: RegExp, day: (today: CalendarDate, ...groups: ReadonlyArray<string | undefined>) => string]
> = [
  [/昨[天日]/g, (today) => addDays(today, -1)],
  [/今[天日]/g, (today) => today],
  [/明天|(?<![声证说])明日/g, (today) => addDays(today, 1)],
  [/(?<!大)后天/g, (today) => addDays(today, 2)],
  [
    new RegExp(`${THIS_OR_NEXT}(?:周|星期|礼拜)([一二三四五六日天])(?![程常期一二三四五六])`, "g"),
    (today, next, name = "") => {
      const sunday = addDays(lastOfWeek(today), next === undefined ? 0 : 7)
      const day = addDays(sunday, Math.min(WEEKDAYS.indexOf(name), 6) - 6)
      // On a Friday, "周五" may mean the next one: such a day stays as it is.
      return day > today ? day : ""
    }
  ],
  [
    new RegExp(`${THIS_OR_NEXT}月(?:[底末]|(\\d{1,2})[日号])`, "g"),
    (today, next, day) => {
      const month = plusMonths(`${today.slice(0, 7)}-01`, next === undefined ? 0 : 1)
      return dateText(yearOf(month), month.slice(5, 7), day)
    }
  ]
]

/** Writes each day as a date. What is none, such as the 30th of February, stays as it is. */
export const withDates = (text: string, today: CalendarDate): string => {
  let dated: CalendarDate | undefined
  const written = text.replace(WRITTEN_DAY, (words, ...groups: ReadonlyArray<string | undefined>) => {
    const [isoYear, isoMonth, isoDay, year = isoYear, month = isoMonth!, day = isoDay] = groups
    if (year === undefined) return nearestDay(month, day, today, dated) || words
    const namedYear = /\d/.test(year) ? Number(year) : yearOf(today) + (year === "明" ? 1 : 0)
    const date = dateText(namedYear, month, day)
    if (!isCalendarDate(date)) return words
    dated = date
    return date
  })
  // "12月4日（周五）": one of the two is wrong if they don't agree.
  const checked = written.replace(
    /(\d{4}-\d\d-\d\d)\(?(?:周|星期|礼拜)([一二三四五六日天])\)?/g,
    (words, date: string, name: string) =>
      shortWeekday(date) === name.replace("天", "日") ? date : `${date}?`
  )
  return RELATIVE_DAYS.reduce(
    (known, [words, day]) =>
      known.replace(words, (word, ...groups: ReadonlyArray<string | undefined>) => {
        const date = day(today, ...groups)
        return isCalendarDate(date) ? date : word
      }),
    checked
  )
}
