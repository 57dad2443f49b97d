import { expect, it } from "vitest"
import { compareDateTimeStrings } from "./compareDateTimeStrings.ts"

it.each([
  ["one instant in two offsets", "2024-01-01T08:00:00+08:00", "2024-01-01T00:00:00Z", 0],
  ["an offset behind", "2023-12-31T19:30-05:30", "2024-01-01T01:00Z", 0],
  ["the end of a day", "2024-02-28T24:00Z", "2024-02-29T00:00:00.000Z", 0],
  ["a fraction of a second", "2024-01-01T00:00:00.1Z", "2024-01-01T00:00:00.099Z", 1],
  ["a day that does not exist", "2023-02-29T10:00:00Z", "0001-01-01T00:00Z", -1],
  ["a date alone", "2024-01-01T00:00Z", "2024-01-01", 1],
  ["two that are no date", "b", "a", 1]
] as const)("%s", (_, a, b, expected) => {
  expect(Math.sign(compareDateTimeStrings(a, b))).toBe(expected)
  expect(Math.sign(compareDateTimeStrings(b, a))).toBe(expected === 0 ? 0 : -expected)
})
