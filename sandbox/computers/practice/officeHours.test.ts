import { expect, it } from "vitest"
import { nextSitting, workingDay } from "./officeHours.ts"

// The fifth of June 2026 is a Friday.
const local = (text: string) => new Date(text).getTime()

it.each([
  ["early in the morning", "2026-06-04T00:10", "2026-06-04T09:30"],
  ["while the first one is called", "2026-06-04T09:00", "2026-06-04T10:30"],
  ["in the afternoon", "2026-06-04T14:30", "2026-06-04T15:30"],
  ["late at night", "2026-06-04T23:40", "2026-06-05T09:30"],
  ["on a Friday evening", "2026-06-05T18:00", "2026-06-08T09:30"],
  ["on a Sunday", "2026-06-07T11:00", "2026-06-08T09:30"],
  ["on the eve of a holiday", "2026-04-30T18:00", "2026-05-06T09:30"]
])("the next hearing %s", (_, now, expected) => {
  expect(nextSitting(local(now))).toBe(local(expected))
})

it.each([
  [1, "2026-06-08T12:00"],
  [-5, "2026-05-29T12:00"],
  [3, "2026-06-08T12:00"]
])("%s days from a Friday nobody works on a weekend", (days, expected) => {
  expect(workingDay(local("2026-06-05T12:00"), days)).toBe(local(expected))
})

it("the days before and after Spring Festival keep their distance, and nobody works in between", () => {
  // From Wednesday. The holiday lasts from Friday, the fifth, to Saturday, the thirteenth.
  const days = [1, 3, 6].map((count) => workingDay(local("2027-02-03T12:00"), count))
  expect(days).toEqual(["2027-02-04", "2027-02-15", "2027-02-18"].map((day) => local(`${day}T12:00`)))
})
