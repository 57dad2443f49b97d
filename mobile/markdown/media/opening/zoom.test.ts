import { expect, it } from "vitest"
import { kept, WHOLE, zoomedAt } from "./zoom"

const FRAME = { width: 300, height: 600 }

/** Where a point of the contents appears in the frame. Both positions are measured from the middle. */
const shown = ({ scale, x, y }: typeof WHOLE, point: { x: number; y: number }) => ({
  x: point.x * scale + x,
  y: point.y * scale + y
})

it("grows around the fingers, also when it is large already", () => {
  const once = zoomedAt(WHOLE, 2, { x: 200, y: 400 }, FRAME)
  expect(shown(once, { x: 50, y: 100 })).toEqual({ x: 50, y: 100 })
  const twice = zoomedAt(once, 1.5, { x: 100, y: 300 }, FRAME)
  expect(twice.scale).toBe(3)
  expect(shown(twice, { x: (-50 - once.x) / 2, y: (0 - once.y) / 2 })).toEqual({ x: -50, y: 0 })
})

it("never leaves its frame, and is never smaller than it", () => {
  expect(kept({ scale: 2, x: 900, y: -900 }, FRAME)).toEqual({ scale: 2, x: 150, y: -300 })
  expect(zoomedAt({ scale: 2, x: 150, y: 0 }, 0.1, { x: 0, y: 0 }, FRAME)).toEqual(WHOLE)
})
