import { expect, it } from "vitest"
import { drawerWidthIn, shouldKeepDrawerOpen, shouldOpenDrawer } from "./drawerPhysics"

it.each([
  ["closed", 0.4, 0, "closed"],
  ["closed", 0.41, 0, "open"],
  ["closed", 0.05, 501, "open"],
  ["closed", 0.41, -900, "open"],
  ["open", 0.6, -500, "open"],
  ["open", 0.95, -501, "closed"],
  ["open", 0.59, 900, "closed"]
])("a drawer that was %s, let go at %d with a speed of %d, ends %s", (before, progress, velocity, after) => {
  const decide = before === "open" ? shouldKeepDrawerOpen : shouldOpenDrawer
  expect(decide(progress, velocity) ? "open" : "closed").toBe(after)
})

it("leaves enough of the screen beside it to close it", () => {
  expect([360, 465, 1280].map(drawerWidthIn)).toEqual([263, 339, 340])
})
