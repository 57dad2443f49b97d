import { dayNumber } from "../../theme/time/calendarDate"
import { CalculatorInputError } from "../sceneInput"
import { readDate } from "./readDate"

/** The day number of a date that the user has picked; the label names the field when it is missing. */
const utcDay = (date: string, label: string): number =>
  dayNumber(readDate(date, { malformed: `请选择${label}`, unreal: `${label}无效` }))

export interface CalendarDayCount {
  readonly days: number
  readonly result: string
  readonly formula: string
}

export const countCalendarDays = (period: {
  readonly start: string
  readonly end: string
  readonly includeStart: boolean
  readonly includeEnd: boolean
}): CalendarDayCount => {
  const { start, end, includeStart, includeEnd } = period
  const first = utcDay(start, "起始日期")
  const span = utcDay(end, "结束日期") - first
  if (span < 0) throw new CalculatorInputError("结束日期不能早于起始日期")
  const days = Math.max(0, span + 1 - (includeStart ? 0 : 1) - (includeEnd ? 0 : 1))
  const result = `${days} 天`
  const counted = `${includeStart ? "含" : "不含"}起始日、${includeEnd ? "含" : "不含"}结束日`
  return { days, result, formula: `${start} 至 ${end}（${counted}）= ${result}` }
}
