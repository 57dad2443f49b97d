import { expect, it } from "vitest"
import { buildMonthGrid } from "./monthGrid"

it.each([
  ["begins on a Monday", 2026, 5, "2026-06-01", "2026-07-12", 30],
  ["begins on a Sunday", 2026, 10, "2026-10-26", "2026-12-06", 30],
  ["ends a year", 2026, 11, "2026-11-30", "2027-01-10", 31],
  ["has a leap day", 2028, 1, "2028-01-31", "2028-03-12", 29]
])("shows the weeks around a month that %s", (_month, year, monthIndex, first, last, days) => {
  const grid = buildMonthGrid(year, monthIndex)
  expect(grid).toHaveLength(42)
  expect([grid[0]?.date, grid.at(-1)?.date]).toEqual([first, last])
  expect(grid.filter(({ inMonth }) => inMonth).map(({ day }) => day)).toEqual(
    Array.from({ length: days }, (_, index) => index + 1)
  )
})
