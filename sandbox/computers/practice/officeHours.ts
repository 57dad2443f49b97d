const HOUR_MS = 3_600_000

/** When the courts begin. */
const SITTINGS = [
  [9, 30],
  [10, 30],
  [14, 30],
  [15, 30]
] as const

const isWeekend = (date: Date) => date.getDay() === 0 || date.getDay() === 6

/** So many days from a moment; what would fall on a weekend is on the next working day, or was on the last one. */
export const workingDay = (from: number, days: number): number => {
  const date = new Date(from)
  date.setDate(date.getDate() + days)
  while (isWeekend(date)) date.setDate(date.getDate() + (days < 0 ? -1 : 1))
  return date.getTime()
}

/** The hearing that one prepares for: later today, or on the next working day. */
export const nextSitting = (now: number): number =>
  [workingDay(now, 0), workingDay(now, 1)]
    .flatMap((day) => SITTINGS.map(([hours, minutes]) => new Date(day).setHours(hours, minutes, 0, 0)))
    .find((at) => at >= now + HOUR_MS)!
