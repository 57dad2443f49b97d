import { localDateKey, writtenDate } from "./calendarDate"

/** HH:MM. Written so, times of one day also compare as texts. People read what `clockLabel` makes of it. */
export type ClockTime = string

export const clockTimeAt = (minutesAfterMidnight: number): ClockTime =>
  [Math.floor(minutesAfterMidnight / 60), minutesAfterMidnight % 60]
    .map((part) => String(part).padStart(2, "0"))
    .join(":")

/** Minutes since midnight. Null for an hour that no clock shows. */
export const minutesAfterMidnight = (time: ClockTime): number | null => {
  const [hours, minutes] = [Number(time.slice(0, 2)), Number(time.slice(3))]
  return hours <= 23 && minutes <= 59 ? hours * 60 + minutes : null
}

/** The time that follows a date, as it is written, whatever zone stands behind it. Null for a date alone. */
export const writtenTime = (text: string): ClockTime | null =>
  /^\d{4}-\d\d-\d\d.(\d\d:\d\d)/.exec(text)?.[1] ?? null

/** Whether something begins at the entered time, however the two are written. An entered day without a time matches all day. */
export const isBegunAt = (startsAt: string, entered: string): boolean => {
  const time = writtenTime(entered)
  return writtenDate(startsAt) === writtenDate(entered) && (time === null || writtenTime(startsAt) === time)
}

/** A moment as the device's own clock shows it. */
export const localTimeKey = (time: Date): ClockTime => clockTimeAt(time.getHours() * 60 + time.getMinutes())

/** A moment as the device's own calendar and clock show it, to the minute: 2024-03-05T09:30. */
export const localDateTimeKey = (time: Date): string => `${localDateKey(time)}T${localTimeKey(time)}`
