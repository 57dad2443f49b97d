import { expect, it } from "vitest"
import { computeVisibleInputScrollDelta } from "./visibleInput"

it.each([
  ["lies in the band", 150, 40, 0],
  ["touches both lines", 100, 200, 0],
  ["is hidden below", 290, 40, 30],
  ["is hidden above", 60, 40, -40],
  ["is higher than the band and begins in it", 120, 400, 20],
  ["is higher than the band and begins above it", 80, 400, 0]
])("an input that %s", (_, inputTop, inputHeight, delta) => {
  const band = { topBoundary: 100, bottomBoundary: 300 }
  expect(computeVisibleInputScrollDelta({ inputTop, inputHeight, ...band })).toBe(delta)
})

it("scrolls nowhere when nothing can be seen", () => {
  const band = { topBoundary: 100, bottomBoundary: 90 }
  expect(computeVisibleInputScrollDelta({ inputTop: 500, inputHeight: 40, ...band })).toBe(0)
})
