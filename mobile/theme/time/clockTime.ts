import { localDateKey } from "./calendarDate"

/** HH:MM, as the device's own clock shows a moment. Written so, times of one day also compare as texts. */
export const localTimeKey = (time: Date): string =>
  [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, "0")).join(":")

/** To the minute: 2024-03-05T09:30. */
export const localDateTimeKey = (time: Date): string => `${localDateKey(time)}T${localTimeKey(time)}`
