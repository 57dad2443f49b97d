import { type CalendarDate, mondayOf, plusDays } from "../time/calendarDate"

export interface MonthGridCell {
  readonly date: CalendarDate
  readonly day: number
  /** False for the days of the neighbouring months that fill up the first and the last weeks. */
  readonly inMonth: boolean
}

/** Six weeks from Monday to Sunday that hold the whole month. */
const CELLS = 42

/** The month index counts from 0 for January. */
export const buildMonthGrid = (year: number, monthIndex: number): ReadonlyArray<MonthGridCell> => {
  const month = `${String(year).padStart(4, "0")}-${String(monthIndex + 1).padStart(2, "0")}`
  const first = mondayOf(`${month}-01`)
  return Array.from({ length: CELLS }, (_, cell) => {
    const date = plusDays(first, cell)
    return { date, day: Number(date.slice(8)), inMonth: date.startsWith(month) }
  })
}
