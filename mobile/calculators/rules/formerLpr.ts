import type { CalendarDate } from "../../theme/time/calendarDate"

/** Annual rates as fractions of one, from the day on which they were published. */
export interface LprRate {
  readonly effectiveFrom: CalendarDate
  readonly oneYear: number
  readonly overFiveYear: number
}

const rate = (effectiveFrom: CalendarDate, oneYear: number, overFiveYear: number): LprRate => ({
  effectiveFrom,
  oneYear,
  overFiveYear
})

/** From this day on, the loan prime rate of the day of the contract limits the interest on private loans. */
export const LPR_LIMITS_SINCE: CalendarDate = "2020-08-20"

/** The rates between `LPR_LIMITS_SINCE` and the one in `LPR_TABLE`, the latest first. */
const FORMER_LPR: ReadonlyArray<LprRate> = [
  rate("2024-10-21", 0.031, 0.036),
  rate("2024-07-22", 0.0335, 0.0385),
  rate("2024-02-20", 0.0345, 0.0395),
  rate("2023-08-21", 0.0345, 0.042),
  rate("2023-06-20", 0.0355, 0.042),
  rate("2022-08-22", 0.0365, 0.043),
  rate("2022-05-20", 0.037, 0.0445),
  rate("2022-01-20", 0.037, 0.046),
  rate("2021-12-20", 0.038, 0.0465),
  rate(LPR_LIMITS_SINCE, 0.0385, 0.0465)
]

export const formerLprOn = (date: CalendarDate): LprRate | undefined =>
  FORMER_LPR.find(({ effectiveFrom }) => effectiveFrom <= date)
