import { expect, it } from "vitest"
import { formatDateDisplay, isCalendarDate, localDateKey, writtenDate } from "./calendarDate"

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

it("takes today from the clock on the wall", () => {
  expect(localDateKey(new Date(2027, 0, 5, 0, 0))).toBe("2027-01-05")
  expect(localDateKey(new Date(2027, 0, 5, 23, 59))).toBe("2027-01-05")
})
