/**
 * Days of the calendar, written "YYYY-MM-DD": no time of day and no time zone, so that no device moves a
 * deadline. Written so, dates also compare as texts. Whatever takes a `CalendarDate` expects a day that there is.
 */
export type CalendarDate = string

const DAY_MS = 86_400_000

const utcDate = (year: number, month: number, day: number): Date => {
  const date = new Date(0)
  // Date.UTC would take the years 0 to 99 for 1900 to 1999.
  date.setUTCFullYear(year, month - 1, day)
  return date
}

const parts = (date: CalendarDate): readonly [year: number, month: number, day: number] => [
  Number(date.slice(0, 4)),
  Number(date.slice(5, 7)),
  Number(date.slice(8, 10))
]

const write = (date: Date): CalendarDate => {
  const year = date.getUTCFullYear()
  if (!(year <= 9999)) throw new RangeError("日期超出支持范围")
  return date.toISOString().slice(0, 10)
}

/** Whether a text is written as a date is. The month may still have no such day. */
export const hasDateForm = (text: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(text)

const isRealDay = (date: CalendarDate): boolean => {
  const [year, month, day] = parts(date)
  return month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month)
}

export const isCalendarDate = (text: string): text is CalendarDate => hasDateForm(text) && isRealDay(text)

/**
 * The date with which a text begins, or null. A day beyond the end of its month counts on into the next: there is no
 * 31st of June.
 */
export const writtenDate = (text: string | null | undefined): CalendarDate | null => {
  if (text == null || !/^\d{4}-\d{2}-\d{2}/.test(text)) return null
  const [year, month, day] = parts(text)
  if (month < 1 || month > 12 || day < 1 || day > 31) return null
  // Writing a date is slow, and most lie within their month.
  return day <= 28 ? text.slice(0, 10) : write(utcDate(year, month, day))
}

/** A date as people read it: 2026年3月5日. Any other text stays as it is. */
export const formatDateDisplay = (text: string): string =>
  hasDateForm(text) ? `${text.slice(0, 4)}年${Number(text.slice(5, 7))}月${Number(text.slice(8))}日` : text

/** A day without its year, for days that are near: 3月5日. */
export const monthDayLabel = (date: CalendarDate): string => {
  const [, month, day] = parts(date)
  return `${month}月${day}日`
}

/** A date as far ahead as this would, without its year, be taken for one that has just passed or comes soon. */
const FAR_AHEAD_DAYS = 300

/**
 * Whether a date needs its year. Without it, "12月28日" is the nearest one. But a seizure may end in some years, and a judgment
 * may be from last year.
 */
const needsYear = (date: CalendarDate, today: CalendarDate): boolean =>
  yearOf(date) < yearOf(today) || dayNumber(date) - dayNumber(today) >= FAR_AHEAD_DAYS

/** A day with its year only where that is needed today: 3月5日, or 2029年3月5日. */
export const dayLabel = (date: CalendarDate, today: CalendarDate): string =>
  needsYear(date, today) ? formatDateDisplay(date) : monthDayLabel(date)

/** Like `dayLabel`, where there is little room: 03/05, or 2029/03/05. */
export const slashedDay = (date: CalendarDate, today: CalendarDate): string =>
  (needsYear(date, today) ? date : date.slice(5)).replaceAll("-", "/")

/** Like `slashedDay`, without zeros at the beginning: 3/5, or 2029/3/5. */
export const shortSlashedDay = (date: CalendarDate, today: CalendarDate): string =>
  slashedDay(date, today).replace(/(^|\/)0/g, "$1")

const daysInMonth = (year: number, month: number): number => utcDate(year, month + 1, 0).getUTCDate()

/** Days since 1970-01-01. */
export const dayNumber = (date: CalendarDate): number => utcDate(...parts(date)).getTime() / DAY_MS

export const yearOf = (date: CalendarDate): number => parts(date)[0]

/** The day of the week, from 0 for Sunday to 6. */
export const weekday = (date: CalendarDate): number => utcDate(...parts(date)).getUTCDay()

/** The weekday in one character, as it stands over a column of days. */
export const shortWeekday = (date: CalendarDate): string => "日一二三四五六".charAt(weekday(date))

export const weekdayLabel = (date: CalendarDate): string => `周${shortWeekday(date)}`

/** Adds the weekday to a day that is written out: 3月5日 周二. A line may end between the two, but not within 周二. */
export const withWeekday = (day: string, date: CalendarDate): string => `${day} 周\u2060${shortWeekday(date)}`

export const dateOfDayNumber = (days: number): CalendarDate => write(new Date(days * DAY_MS))

export const addDays = (date: CalendarDate, days: number): CalendarDate =>
  dateOfDayNumber(dayNumber(date) + days)

const WEEK_DAYS = 7

/** Weeks begin on Monday. */
const firstOfWeek = (date: CalendarDate): CalendarDate => addDays(date, -((weekday(date) + 6) % WEEK_DAYS))

export const lastOfWeek = (date: CalendarDate): CalendarDate => addDays(firstOfWeek(date), WEEK_DAYS - 1)

/**
 * The week of a day if `count` is 1, else so many weeks from the first one of its month on. If the day is not among them, they
 * begin a week later.
 */
export const weeksAround = (
  date: CalendarDate,
  count: 1 | 5 | 6
): ReadonlyArray<ReadonlyArray<CalendarDate>> => {
  const first = firstOfWeek(count === 1 ? date : `${date.slice(0, 7)}-01`)
  const skipped = date < addDays(first, count * WEEK_DAYS) ? 0 : 1
  return Array.from({ length: count }, (_, week) =>
    Array.from({ length: WEEK_DAYS }, (_day, day) => addDays(first, (week + skipped) * WEEK_DAYS + day))
  )
}

/** How many weeks show a month to its end. At least five, so that most months are equally high. */
export const weeksOfMonth = (date: CalendarDate): 5 | 6 => {
  const first = `${date.slice(0, 7)}-01`
  const sixthWeek = addDays(lastOfWeek(first), 4 * WEEK_DAYS + 1)
  return sixthWeek < plusMonths(first, 1) ? 6 : 5
}

/** The same day of a later month, or the last day of that month where it is shorter. */
export const plusMonths = (date: CalendarDate, months: number): CalendarDate => {
  const [year, month, day] = parts(date)
  const count = month - 1 + months
  const targetYear = year + Math.floor(count / 12)
  const targetMonth = (((count % 12) + 12) % 12) + 1
  return write(utcDate(targetYear, targetMonth, Math.min(day, daysInMonth(targetYear, targetMonth))))
}

/** The date that the device's own clock and time zone show at a moment. */
export const localDateKey = (time: Date): CalendarDate =>
  [
    String(time.getFullYear()).padStart(4, "0"),
    String(time.getMonth() + 1).padStart(2, "0"),
    String(time.getDate()).padStart(2, "0")
  ].join("-")

const CHINA_AHEAD_MS = 8 * 3_600_000

/** A moment as clocks in China show it, to the minute: 2024-03-05T09:30. There is one time zone, and no summer time. */
export const chinaDateTimeKey = (time: Date): string =>
  new Date(time.getTime() + CHINA_AHEAD_MS).toISOString().slice(0, 16)

export const chinaDateKey = (time: Date): CalendarDate => chinaDateTimeKey(time).slice(0, 10)

/** Counts the days of the device's own calendar, which may have an hour more or less. */
export const localDayNumber = (time: number): number => dayNumber(localDateKey(new Date(time)))
