import { type CalendarDate, localDateKey, dayLabel, withWeekday } from "../theme/time/calendarDate"
import { type ClockTime, localTimeKey } from "../theme/time/clockTime"

/** When the next hour begins: an event is rarely at this very minute. */
export const nextWholeHour = (now: Date): { readonly date: CalendarDate; readonly time: ClockTime } => {
  const next = new Date(now)
  next.setMinutes(60, 0, 0)
  return { date: localDateKey(next), time: localTimeKey(next) }
}

/** How long a recording has lasted, in minutes and seconds: 01:05. */
export const formatRecordingTimer = (ms: number): string => {
  const seconds = Math.max(0, Math.floor(ms / 1000))
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, "0")).join(":")
}

/** 3月5日 周二; a day of another year with its year. */
export const formatMonthDayWeek = (date: CalendarDate, today: CalendarDate): string =>
  withWeekday(dayLabel(date, today), date)
