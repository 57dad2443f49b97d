import { expect, it } from "vitest"
import { edgeFades } from "./edgeFades"

it.each([
  ["all fits", 200, 0, ""],
  ["nothing is known yet", 0, 0, ""],
  ["it stands at its beginning", 400, 0, "right"],
  ["it has hardly moved", 400, 4, "right"],
  ["it has moved", 400, 5, "left right"],
  ["it has almost come to its end", 400, 96, "left"],
  ["it is pulled beyond its end", 400, 130, "left"]
])("shows where there is more when %s", (_, contentWidth, offsetX, expected) => {
  const { left, right } = edgeFades({ contentWidth, offsetX, viewportWidth: 300 })
  expect([left && "left", right && "right"].filter(Boolean).join(" ")).toBe(expected)
})
