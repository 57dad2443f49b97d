import { type CalendarDate, dayNumber, localDateKey, writtenDate } from "../../theme/time/calendarDate"
import { type ClockTime, localTimeKey, writtenTime } from "../../theme/time/clockTime"

const MOMENT = /T.*(?:Z|[+-]\d{2}:?\d{2})$/

/** An event takes place at the hour that is written, whatever zone stands behind it: so the workbench has it. */
export const withoutZone = (startsAt: string): string => startsAt.replace(/(?<=T\d\d:\d\d).*/, "")

/**
 * The date of a text. Dates and local times are taken as they are written; a moment has the date that it had
 * here. Null for a text without either.
 */
export const dayHere = (text: string): CalendarDate | null => {
  const moment = MOMENT.test(text) ? Date.parse(text) : Number.NaN
  return Number.isNaN(moment) ? writtenDate(text) : localDateKey(new Date(moment))
}

/** The hour of a date in a text. Null where no hour is set: what lasts all day may be written as its midnight. */
export const clockHere = (text: string): ClockTime | null => {
  const moment = MOMENT.test(text) ? Date.parse(text) : Number.NaN
  const clock = Number.isNaN(moment) ? writtenTime(text) : localTimeKey(new Date(moment))
  return clock === "00:00" ? null : clock
}

export const dayNumberHere = (text: string): number | null => {
  const date = dayHere(text)
  return date === null ? null : dayNumber(date)
}
