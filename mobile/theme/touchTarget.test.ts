import { expect, it } from "vitest"
import { touchTargetHitSlop } from "./touchTarget"

it.each([
  ["small both ways", 28, 20, {}, 12, 8],
  ["wide enough", 50, 30, {}, 7, 0],
  ["wide enough, with some slop for everyone", 50, 30, { minimumSlop: 6 }, 7, 6],
  ["an odd shortfall", 44, 27, {}, 9, 0]
])("%s", (_, width, height, options, vertical, horizontal) => {
  expect(touchTargetHitSlop(width, height, options)).toEqual({
    top: vertical,
    bottom: vertical,
    left: horizontal,
    right: horizontal
  })
})
