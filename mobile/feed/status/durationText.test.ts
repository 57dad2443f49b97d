import { expect, it } from "vitest"
import { elapsedText, formatDurationZh } from "./durationText"

it.each([
  [-1, "0 秒"],
  [Number.NaN, "0 秒"],
  [999, "不到 1 秒"],
  [1049, "1 秒"],
  [1050, "1.1 秒"],
  [9949, "9.9 秒"],
  [9950, "10 秒"],
  [59_999, "59 秒"],
  [60_000, "1 分钟"],
  [61_000, "1 分 1 秒"],
  [3_599_999, "59 分 59 秒"],
  [3_659_000, "1 小时"],
  [3_660_000, "1 小时 1 分"]
])("%d ms are %s", (duration, text) => {
  expect(formatDurationZh(duration)).toBe(text)
})

it("counts a running time in whole seconds", () => {
  const start = "2026-03-01T08:00:00.000Z"
  const after = (ms: number) => elapsedText(start, Date.parse(start) + ms)
  expect([after(-5000), after(999), after(1999), after(61_500)]).toEqual([
    "0 秒",
    "0 秒",
    "1 秒",
    "1 分 1 秒"
  ])
  expect(elapsedText("?", 0)).toBe("0 秒")
})
