import { expect, it } from "vitest"
import { fractionAt, fractionOfValue, valueAtFraction } from "./sliderScale"

const SIZES = { min: 11, max: 22, step: 1 }
const THUMB = 22

it.each([
  ["half-way between two steps, the larger", 111, 222, 17],
  ["before the first", 5, 222, 11],
  ["behind the last", 220, 222, 22],
  ["on a track that is narrower than the thumb, the smallest", 15, 20, 11]
])("a touch gives %s", (_, x, width, value) => {
  expect(valueAtFraction(SIZES, fractionAt(x, width, THUMB))).toBe(value)
})

it("finds each value again where it puts the thumb", () => {
  const scale = { min: -3, max: 6, step: 1.5 }
  const values = [-3, -1.5, 0, 1.5, 3, 4.5, 6]
  expect(values.map((value) => valueAtFraction(scale, fractionOfValue(scale, value)))).toEqual(values)
})
