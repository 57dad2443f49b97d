import { compareText } from "@quarnix/shared/compareText"

const DATE_TIME =
  /^(\d{4}|[+-]\d{6})-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])T(?:([01]\d|2[0-3]):([0-5]\d)(?::([0-5]\d)(?:\.(\d+))?)?|24:00(?::00(?:\.0+)?)?)(?:Z|([+-])([01]\d|2[0-3]):([0-5]\d))$/

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS

/** Milliseconds since the epoch, or undefined for what is no complete date and time. */
const instantOf = (text: string): number | undefined => {
  const parts = DATE_TIME.exec(text)
  if (parts === null) return undefined
  const [, year, month, day, hours = "24", minutes = 0, seconds = 0, fraction = "", sign, ...offset] = parts
  const date = new Date(0)
  date.setUTCFullYear(Number(year), Number(month) - 1, Number(day))
  if (date.getUTCDate() !== Number(day)) return undefined
  const [offsetHours = 0, offsetMinutes = 0] = offset
  const ahead = Number(offsetHours) * HOUR_MS + Number(offsetMinutes) * MINUTE_MS
  return (
    date.getTime() +
    Number(hours) * HOUR_MS +
    Number(minutes) * MINUTE_MS +
    Number(seconds) * 1000 +
    Number(fraction.slice(0, 3).padEnd(3, "0")) -
    (sign === "-" ? -ahead : ahead)
  )
}

/** Orders ISO 8601 texts by their instant. What is no date and time comes first, in the order of the text. */
export const compareDateTimeStrings = (a: string, b: string): number => {
  const first = instantOf(a)
  const second = instantOf(b)
  if (first === undefined) return second === undefined ? compareText(a, b) : -1
  return second === undefined ? 1 : first - second
}
