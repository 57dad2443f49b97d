import { expect, it } from "vitest"
import {
  addDays,
  dateOfDayNumber,
  dayLabel,
  dayNumber,
  formatDateDisplay,
  isCalendarDate,
  lastOfWeek,
  localDateKey,
  plusMonths,
  slashedDay,
  weeksAround,
  weeksOfMonth,
  writtenDate
} from "./calendarDate"

it.each([
  ["2028-02-29", true, "2028年2月29日"],
  ["2027-02-29", false, "2027年2月29日"],
  ["2026-13-01", false, "2026年13月1日"],
  ["2026-1-1", false, "2026-1-1"],
  ["", false, ""]
])("%j is a day: %s, and reads %j", (text, isDay, display) => {
  expect(isCalendarDate(text)).toBe(isDay)
  expect(formatDateDisplay(text)).toBe(display)
})

it.each([
  ["2026-06-30T09:30:00+08:00", "2026-06-30"],
  ["2026-06-31", "2026-07-01"],
  ["2027-02-29", "2027-03-01"],
  ["2026-00-10", null],
  ["2026-13-01", null],
  ["2026-06-32", null],
  ["下周一", null]
])("%j begins with the date %j", (text, date) => {
  expect(writtenDate(text)).toBe(date)
})

it.each([
  [0, "1970-01-01"],
  [-1, "1969-12-31"],
  [11_016, "2000-02-29"]
])("day %d is %s", (days, date) => {
  expect([dateOfDayNumber(days), dayNumber(date)]).toEqual([date, days])
})

it("takes today from the clock on the wall", () => {
  expect(localDateKey(new Date(2027, 0, 5, 0, 0))).toBe("2027-01-05")
  expect(localDateKey(new Date(2027, 0, 5, 23, 59))).toBe("2027-01-05")
})

it.each([
  ["a Sunday ends its week", "2026-05-17", 1, "2026-05-11", "2026-05-17"],
  ["a week over New Year", "2027-01-01", 1, "2026-12-28", "2027-01-03"],
  ["a month from its first Monday on", "2026-06-30", 5, "2026-06-01", "2026-07-05"],
  ["a month of six weeks, early in it", "2026-03-29", 5, "2026-02-23", "2026-03-29"],
  ["and on its last days", "2026-03-30", 5, "2026-03-02", "2026-04-05"],
  ["the whole of a month that begins on a Sunday", "2026-11-30", 6, "2026-10-26", "2026-12-06"],
  ["a month that ends a year", "2026-12-01", 6, "2026-11-30", "2027-01-10"],
  ["a month with a leap day", "2028-02-29", 6, "2028-01-31", "2028-03-12"]
] as const)("%s", (_, date, count, first, last) => {
  const days = weeksAround(date, count).flat()
  expect(days).toHaveLength(7 * count)
  expect([days[0], days.at(-1)]).toEqual([first, last])
  expect(days).toContain(date)
  expect(lastOfWeek(days.at(-1)!)).toBe(last)
})

it.each(["2026-12-28", "2027-02-01", "2027-05-28", "2027-08-01"])("the month of %s ends on view", (date) => {
  const days = weeksAround(date, weeksOfMonth(date)).flat()
  expect(days).toContain(addDays(plusMonths(`${date.slice(0, 7)}-01`, 1), -1))
})

it.each([
  ["2026-12-20", "12月20日", "12/20"],
  ["2025-12-20", "2025年12月20日", "2025/12/20"],
  ["2027-01-04", "1月4日", "01/04"],
  ["2027-12-24", "2027年12月24日", "2027/12/24"],
  ["2029-12-28", "2029年12月28日", "2029/12/28"]
])("on 25 December 2026, %s is called %s", (date, written, slashed) => {
  expect([dayLabel(date, "2026-12-25"), slashedDay(date, "2026-12-25")]).toEqual([written, slashed])
})
