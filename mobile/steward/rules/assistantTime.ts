import { dayLabel, localDateKey, writtenDate } from "../../theme/time/calendarDate"
import { localTimeKey } from "../../theme/time/clockTime"

// A steward's times are moments, or local minutes such as "2026-12-14T09:30". All that is shown of them is local.

/** Null for what names no time. */
export const parseAssistantTime = (text: string | null | undefined): Date | null => {
  const date = new Date(text || Number.NaN)
  return Number.isNaN(date.getTime()) ? null : date
}

export const isSameLocalDay = (one: Date | null, now: number): boolean =>
  one !== null && localDateKey(one) === localDateKey(new Date(now))

export interface WrittenDay {
  readonly year: number
  readonly month: number
  readonly day: number
}

/** The day with which the text begins, as it is written there: no zone moves it. */
export const writtenDay = (text: string): WrittenDay | null => {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text) ?? []
  return day === undefined ? null : { year: Number(year), month: Number(month), day: Number(day) }
}

/** "3 月 5 日", with the year where it would be taken for another one. What is no date stays as it is. */
export const formatAssistantDate = (text: string, now: number): string => {
  const date = writtenDate(text)
  return date === null
    ? text
    : dayLabel(date, localDateKey(new Date(now)))
        .replace(/\d+/g, " $& ")
        .trim()
}

const withDay = (date: Date, now: number) =>
  `${formatAssistantDate(localDateKey(date), now)} ${localTimeKey(date)}`

/** For what is still to come. */
export const formatAssistantDateTime = (text: string, now: number): string => {
  const date = parseAssistantTime(text)
  if (date === null) return text
  return isSameLocalDay(date, now) ? `今天 ${localTimeKey(date)}` : withDay(date, now)
}

/** For what has happened: today, the clock says it all. */
export const formatAssistantClock = (text: string | null | undefined, now: number): string | null => {
  const date = parseAssistantTime(text)
  if (date === null) return null
  return isSameLocalDay(date, now) ? localTimeKey(date) : withDay(date, now)
}

/** The day of which a steward speaks when it says "today": it may have said so on an earlier one. */
export const saidDay = (today: string, now: number): string => {
  const [day, here] = [writtenDate(today), localDateKey(new Date(now))]
  return day !== null && day < here ? dayLabel(day, here) : "今天"
}
