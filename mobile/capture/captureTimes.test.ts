import { expect, it } from "vitest"
import { formatMonthDayWeek, formatRecordingTimer, nextWholeHour } from "./captureTimes"

it("begins an event with the next hour, also of another day", () => {
  expect(nextWholeHour(new Date(2026, 11, 31, 23, 20))).toEqual({ date: "2027-01-01", time: "00:00" })
  expect(nextWholeHour(new Date(2026, 2, 5, 14, 0))).toEqual({ date: "2026-03-05", time: "15:00" })
})

it("reads times as lawyers say them", () => {
  expect([-1, 61_999, 3_600_000].map(formatRecordingTimer)).toEqual(["00:00", "01:01", "60:00"])
  expect(formatMonthDayWeek("2026-03-05", "2026-12-24")).toBe("3月5日 周\u2060四")
  expect(formatMonthDayWeek("2027-12-24", "2026-12-24")).toBe("2027年12月24日 周\u2060五")
})
