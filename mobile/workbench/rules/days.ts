// Days are numbers counted on the UTC calendar, and are read from a date as it is written: no label moves with the
// phone's time zone.

const DAY_MS = 86_400_000

const WRITTEN_DATE = /^\d{4}-\d{2}-\d{2}/

const WEEKDAYS = ["周日", "周一", "周二", "周三", "周四", "周五", "周六"] as const

/** Days since 1970-01-01 of a text that begins with a date. A day beyond the end of its month counts on into the next. */
export const dayNumber = (text: string | null | undefined): number | null => {
  if (text == null || !WRITTEN_DATE.test(text)) return null
  const [month, day] = [Number(text.slice(5, 7)), Number(text.slice(8, 10))]
  if (month < 1 || month > 12 || day < 1 || day > 31) return null
  return Date.UTC(Number(text.slice(0, 4)), month - 1, day) / DAY_MS
}

export const dateOfDayNumber = (day: number): string => new Date(day * DAY_MS).toISOString().slice(0, 10)

/** The date with which a text begins, as the calendar has it: there is no 31st of June. */
export const calendarDateOf = (text: string, day: number): string =>
  // Writing a date is slow, and most lie within their month.
  Number(text.slice(8, 10)) <= 28 ? text.slice(0, 10) : dateOfDayNumber(day)

export const weekdayOf = (day: number): number => new Date(day * DAY_MS).getUTCDay()

export const weekdayLabel = (day: number): string => WEEKDAYS[weekdayOf(day)]!

export const monthDayLabel = (day: number): string => {
  const date = new Date(day * DAY_MS)
  return `${date.getUTCMonth() + 1}月${date.getUTCDate()}日`
}

/** How long an open matter still has, or how late it is. */
export const countdownFor = (day: number, now: number): string => {
  if (day === now) return "今天"
  return day < now ? `逾期 ${now - day} 天` : `还剩 ${day - now} 天`
}

/** The Monday of the week in which the day lies. */
export const mondayOf = (day: number): number => day - ((weekdayOf(day) + 6) % 7)
