const HOUR_MS = 3_600_000

/** When the courts begin. */
const SITTINGS = [
  [9, 30],
  [10, 30],
  [14, 30],
  [15, 30]
] as const

/** Those that are on the same days each year. */
const HOLIDAYS = ["1-1", "5-1", "10-1", "10-2", "10-3"]

const isOff = (date: Date) =>
  date.getDay() === 0 || date.getDay() === 6 || HOLIDAYS.includes(`${date.getMonth() + 1}-${date.getDate()}`)

/** So many days from a moment; what would fall on a day off is on the next working day, or was on the last one. */
export const workingDay = (from: number, days: number): number => {
  const date = new Date(from)
  date.setDate(date.getDate() + days)
  while (isOff(date)) date.setDate(date.getDate() + (days < 0 ? -1 : 1))
  return date.getTime()
}

/** The hearing that one prepares for: later today, or on the next working day. */
export const nextSitting = (now: number): number =>
  [workingDay(now, 0), workingDay(now, 1)]
    .flatMap((day) => SITTINGS.map(([hours, minutes]) => new Date(day).setHours(hours, minutes, 0, 0)))
    .find((at) => at >= now + HOUR_MS)!
