import { fileURLToPath } from "node:url"

/**
 * The moment at which all tests begin, so that they find the same in every year and at every hour: an ordinary Tuesday, in a
 * year whose holidays are known.
 */
const USUAL_TIME = "2027-03-09 10:00"

const FORM = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d)$/

/** The moment of a text such as "2027-03-09 10:00", by the clock of the lawyers. */
const momentOf = (text: string): number => {
  const [, day, time] = FORM.exec(text) ?? []
  const moment = Date.parse(`${day}T${time}:00+08:00`)
  if (Number.isNaN(moment)) throw new Error(`TEST_TIME is "${text}". It should be like "${USUAL_TIME}".`)
  return moment
}

/**
 * Puts the clocks of all processes and browsers that are started from now on at this moment, or at that of `TEST_TIME`. From
 * there they go on as usual.
 */
export const setClocks = (time = USUAL_TIME): void => {
  process.env["CLOCK_SHIFT"] = String(momentOf(process.env["TEST_TIME"] || time) - Date.now())
}

/** By how many milliseconds the clocks are ahead of the real time. */
export const clockShift = (): number => Number(process.env["CLOCK_SHIFT"] ?? 0)

/** The options that have a Node process go by these clocks. */
export const WITH_CLOCK = ["--import", fileURLToPath(new URL("moveClock.ts", import.meta.url))]

/** The options that have a Vitest configuration run its tests at the time above. */
export const atTestTime = () => {
  setClocks()
  return { execArgv: WITH_CLOCK }
}
