import { type ClockTime, localTimeKey } from "./clockTime"

// How people read times of day. Nothing else writes them, and nothing reads these texts again: what is sorted, compared
// or sent is a `ClockTime`.

export const halfOfDay = (hour: number): string => (hour < 12 ? "上午" : "下午")

/** An hour in a picker, where it stands below 上午 or 下午. */
export const hourLabel = (hour: number): string => String(hour)

type Form = (hour: string, minute: string) => string

/** 09:05 */
const padded: Form = (hour, minute) => `${hour}:${minute}`

/** 9:05 */
const short: Form = (hour, minute) => `${Number(hour)}:${minute}`

/** 上午 9:05 */
const spoken: Form = (hour, minute) => `${halfOfDay(Number(hour))} ${Number(hour) % 12 || 12}:${minute}`

/** Where a time stands decides how it is written. */
const FORMS = {
  /** Times in lists, and in all sentences that tell when something is or was. */
  list: padded,
  /** The present time. */
  now: short,
  /** Times to which the user can put something off. */
  later: short,
  /** A time that the user has chosen in a form, where morning must not be taken for evening. */
  form: spoken
} satisfies Readonly<Record<string, Form>>

/** The width of a column of times in a list, in letters, so that the texts beside them line up. */
export const CLOCK_COLUMN_WIDTH = 3.5

/** A time of day as it is written in this place. Of a `Date`, the time in the device's time zone. */
export const clockLabel = (time: ClockTime | Date, place: keyof typeof FORMS = "list"): string => {
  const written = typeof time === "string" ? time : localTimeKey(time)
  return FORMS[place](written.slice(0, 2), written.slice(3))
}
