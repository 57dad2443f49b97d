import { localDateKey, dayLabel } from "./calendarDate"
import { clockLabel } from "./clockLabel"

/** "10:05", with the date unless that is today. Null for a text without a time. */
export const momentLabel = (iso: string | null, now: number): string | null => {
  const time = new Date(iso ?? "")
  if (Number.isNaN(time.getTime())) return null
  const day = localDateKey(time)
  const clock = clockLabel(time)
  const today = localDateKey(new Date(now))
  return day === today ? clock : `${dayLabel(day, today)} ${clock}`
}
