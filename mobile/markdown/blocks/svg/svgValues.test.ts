import { expect, it } from "vitest"
import { isValidPathData, isValidTransform, parseSvgLength, parseSvgNumberList } from "./svgValues"

it.each([
  [" M 10 20 L 30 40 Z ", true],
  ["M10-20l5.5.5z", true],
  ["M0 0A5 5 0 10 10 10", true],
  ["M0,0 10,10,\nL5 5", true],
  ["L 10 10", false],
  ["M 1,,2", false],
  ["M 1 2 Z 3", false],
  ["M 1 2 L 3", false],
  ["M 1 2 A 5 5 0 2 0 1 1", false],
  ["M 1 2 X", false],
  ["M 12", false],
  ["", false]
])("path %j is fit to draw: %s", (data, expected) => {
  expect(isValidPathData(data)).toBe(expected)
})

it.each([
  ["rotate(45, 10,10) translate(5)scale(2)", true],
  ["rotate(45 10)", false],
  ["Rotate(45)", false],
  ["scale(2) x", false],
  ["constructor(1)", false],
  ["", false]
])("transform %j is fit to draw: %s", (transform, expected) => {
  expect(isValidTransform(transform)).toBe(expected)
})

it.each([
  [" 12 px", 12],
  ["050%", "50%"],
  ["-.5e1", -5],
  ["10cm", null],
  ["1e999", null],
  ["5e", null]
])("length %j is %j", (length, expected) => {
  expect(parseSvgLength(length)).toBe(expected)
})

it.each([
  [",1-2 1.5.5,,3, ", [1, -2, 1.5, 0.5, 3]],
  ["", []],
  ["1 a", null]
])("numbers %j", (list, expected) => {
  expect(parseSvgNumberList(list)).toEqual(expected)
})
