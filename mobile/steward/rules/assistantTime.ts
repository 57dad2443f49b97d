import {
  type CalendarDate,
  dayLabel,
  hasDateForm,
  isCalendarDate,
  localDateKey,
  writtenDate
} from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"

// A steward's times are moments, or local minutes such as "2026-12-14T09:30". All that is shown of them is local.

const DAY_LENGTH = "2026-12-14".length

/**
 * Null for what names no time. Engines read more than that, and each something else: "12/14" would be a day of 2001. What
 * lasts all day has no hour, and begins at midnight here: by itself, its day would be one of Greenwich.
 */
export const parseAssistantTime = (text: string | null | undefined): Date | null => {
  // Every message has one, and a pattern would take as long as all the rest.
  if (!text || text[4] !== "-" || text[7] !== "-") return null
  const day = text.slice(0, DAY_LENGTH)
  // Some engines count a 30 February on into March.
  if (day.slice(8) > "28" && !isCalendarDate(day)) return null
  const date = new Date(text === day ? `${text}T00:00` : text.replace(" ", "T"))
  return Number.isNaN(date.getTime()) ? null : date
}

/** Null for what lasts all day, too. */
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

/** For what is still to come. */
export const formatAssistantDateTime = (text: string, now: number): string => {
  const date = parseAssistantTime(text)
  if (date === null) return text
  const day = isSameLocalDay(date, now) ? "今天" : formatAssistantDate(localDateKey(date), now)
  const hour = hourOf(text)
  return hour === null ? day : `${day} ${hour}`
}

/** For what has happened: today, the clock says it all. */
export const formatAssistantClock = (text: string | null | undefined, now: number): string | null => {
  const date = parseAssistantTime(text)
  if (date === null) return null
  return (isSameLocalDay(date, now) && hourOf(text!)) || formatAssistantDateTime(text!, now)
}

/** The day of what was said before today: it may count the days that are left. */
export const earlierDay = (text: string, now: number): string | null => {
  const date = parseAssistantTime(text)
  const day = date && localDateKey(date)
  return day !== null && day < localDateKey(new Date(now)) ? formatAssistantDate(day, now) : null
}

/** The day of which a steward speaks when it says "today": it may have said so on an earlier one. */
export const saidDay = (today: string, now: number): string => {
  const [day, here] = [writtenDate(today), localDateKey(new Date(now))]
  return day !== null && day < here ? dayLabel(day, here) : "今天"
}
