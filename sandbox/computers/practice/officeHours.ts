const HOUR_MS = 3_600_000

/** When the courts begin. */
const SITTINGS = [
  [9, 30],
  [10, 30],
  [14, 30],
  [15, 30]
] as const

/** Holidays by month and day. 清明节 is on the fourth or fifth of April. */
const HOLIDAY = /^(?:1\/1|4\/[456]|5\/[1-5]|10\/[1-7])$/

/** Holidays by month and day of the lunar calendar: 春节 with the day before it, 端午节 and 中秋节. */
const LUNAR_HOLIDAY = /^(?:12\/(?:29|30)|1\/[1-7]|5\/5|8\/15)$/

const lunar = new Intl.DateTimeFormat("en-u-ca-chinese", { month: "numeric", day: "numeric" })

const isHoliday = (date: Date) =>
  HOLIDAY.test(`${date.getMonth() + 1}/${date.getDate()}`) || LUNAR_HOLIDAY.test(lunar.format(date))

const isOff = (date: Date) => date.getDay() === 0 || date.getDay() === 6 || isHoliday(date)

/**
 * So many days from a moment; what would fall on a day off is on the next working day, or was on the last one. Holidays are
 * not counted: otherwise, all that falls into a long one would come together on the day after it.
 */
export const workingDay = (from: number, days: number): number => {
  const date = new Date(from)
  const step = days < 0 ? -1 : 1
  for (let left = Math.abs(days); left > 0 || isOff(date);) {
    date.setDate(date.getDate() + step)
    if (!isHoliday(date)) left--
  }
  return date.getTime()
}

/** The hearing that one prepares for: later today, or on the next working day. */
export const nextSitting = (now: number): number =>
  [workingDay(now, 0), workingDay(now, 1)]
    .flatMap((day) => SITTINGS.map(([hours, minutes]) => new Date(day).setHours(hours, minutes, 0, 0)))
    .find((at) => at >= now + HOUR_MS)!
