import { expect, it } from "vitest"
import { relativeTime } from "./relativeTime"

const NOW = Date.parse("2026-03-10T08:00:00.000Z")
const before = (seconds: number) => new Date(NOW - seconds * 1000).toISOString()

it.each([
  ["a minute all but a second", before(59), "刚刚"],
  ["a minute", before(60), "1分钟前"],
  ["an hour all but a second", before(3599), "59分钟前"],
  ["an hour", before(3600), "1小时前"],
  ["a day all but a second", before(86_399), "23小时前"],
  ["a day", before(86_400), "1天前"],
  ["a year", before(365 * 86_400), "365天前"],
  ["a clock that runs ahead", before(-300), "刚刚"],
  ["no time at all", "", "刚刚"]
])("%s", (_, time, label) => {
  expect(relativeTime(time, NOW)).toBe(label)
})
