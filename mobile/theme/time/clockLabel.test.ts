import { expect, it } from "vitest"
import { clockLabel } from "./clockLabel"

it.each([
  ["00:05", "00:05", "0:05", "上午 12:05"],
  ["09:30", "09:30", "9:30", "上午 9:30"],
  ["12:30", "12:30", "12:30", "下午 12:30"],
  ["15:00", "15:00", "15:00", "下午 3:00"]
])("%s stands in lists as %s, is put off to %s, and chosen as %s", (time, list, later, form) => {
  expect([clockLabel(time), clockLabel(time, "later"), clockLabel(time, "form")]).toEqual([list, later, form])
})
