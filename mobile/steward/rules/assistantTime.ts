import {
  type CalendarDate,
  dayLabel,
  hasDateForm,
  isCalendarDate,
  localDateKey,
  writtenDate
} from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"

// A steward writes times as moments with a zone, or as local minutes such as "2026-12-14T09:30". The app shows all of them in
// local time.

const DAY_LENGTH = "2026-12-14".length

/**
 * Null for a text that names no time. `Date` alone reads more, and differently in each engine: "12/14" could be a day
 * of 2001. A date without an hour is midnight here, where `Date` would take midnight in Greenwich.
 */
export const parseAssistantTime = (text: string | null | undefined): Date | null => {
  // A quick test first: every message has a time, and a regular expression would take as long as all the rest.
  if (!text || text[4] !== "-" || text[7] !== "-") return null
  const day = text.slice(0, DAY_LENGTH)
  // Some engines count a 30 February on into March.
  if (day.slice(8) > "28" && !isCalendarDate(day)) return null
  const date = new Date(text === day ? `${text}T00:00` : text.replace(" ", "T"))
  return Number.isNaN(date.getTime()) ? null : date
}

/** The clock time. Null for something that lasts all day. */
export const hourOf = (text: string): string | null => {
  const date = hasDateForm(text) ? null : parseAssistantTime(text)
  return date && clockLabel(date)
}

export const isSameLocalDay = (one: Date | null, now: number): boolean =>
  one !== null && localDateKey(one) === localDateKey(new Date(now))

/** The day as it is written, whatever its zone. Null for what says more than a moment, such as "2026-12-14 或 16". */
export const dayIn = (text: string): CalendarDate | null =>
  parseAssistantTime(text) && text.slice(0, DAY_LENGTH)

/** "3 月 5 日", with the year where it would be taken for another one. What is no date stays as it is. */
export const formatAssistantDate = (text: string, now: number): string => {
  const date = dayIn(text)
  return date === null
    ? text
    : dayLabel(date, localDateKey(new Date(now)))
        .replace(/\d+/g, " $& ")
        .trim()
}

/** A time in the future as text, such as "今天 14:00". */
export const formatAssistantDateTime = (text: string, now: number): string => {
  const date = parseAssistantTime(text)
  if (date === null) return text
  const day = isSameLocalDay(date, now) ? "今天" : formatAssistantDate(localDateKey(date), now)
  const hour = hourOf(text)
  return hour === null ? day : `${day} ${hour}`
}

/** A time in the past as text. If it was today, only the clock time is given. */
export const formatAssistantClock = (text: string | null | undefined, now: number): string | null => {
  const date = parseAssistantTime(text)
  if (date === null) return null
  return (isSameLocalDay(date, now) && hourOf(text!)) || formatAssistantDateTime(text!, now)
}

/**
 * The day on which a text was written, or null if that was today. An older text may say "3 days left", counted from its own day.
 */
export const earlierDay = (text: string, now: number): string | null => {
  const date = parseAssistantTime(text)
  const day = date && localDateKey(date)
  return day !== null && day < localDateKey(new Date(now)) ? formatAssistantDate(day, now) : null
}

/** The day that a steward means by "today". It may have been said on an earlier day. */
export const saidDay = (today: string, now: number): string => {
  const [day, here] = [writtenDate(today), localDateKey(new Date(now))]
  return day !== null && day < here ? dayLabel(day, here) : "今天"
}
