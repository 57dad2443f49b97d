import { expect, it } from "vitest"
import { formatDateDisplay, isCalendarDate, localDateKey } from "./calendarDate"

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

it("takes today from the clock on the wall", () => {
  expect(localDateKey(new Date(2027, 0, 5, 0, 0))).toBe("2027-01-05")
  expect(localDateKey(new Date(2027, 0, 5, 23, 59))).toBe("2027-01-05")
})
