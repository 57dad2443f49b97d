import { describe, expect, it } from "vitest"
import { mixThemePreviewBase } from "../catalogue/themePreview"
import { contrastRatio, readableOn, themeColorToNativeColor, themeColorWithAlpha } from "./nativeColor"

describe("themeColorToNativeColor", () => {
  it.each([
    ["oklch(1 0 0)", "#ffffff"],
    ["oklch(0 0 0)", "#000000"],
    ["oklch(0.982446 0.010114 325.653)", "#fdf7fd"],
    ["oklch(0.591646 0.217985 0.584)", "#db2777"],
    ["oklch(0.591646 0.217985 -359.416)", "#db2777"],
    ["oklch( 0.591646 0.217985 0.584 / 0.123456 )", "rgba(219, 39, 119, 0.1235)"],
    ["oklch(0.591646 0.217985 0.584/1)", "#db2777"],
    ["oklch(98% 0.01 325)", "oklch(98% 0.01 325)"],
    ["oklch(0.5.1 0.01 325)", "oklch(0.5.1 0.01 325)"],
    ["rgb(1, 2, 3)", "rgb(1, 2, 3)"]
  ])("%s becomes %s", (color, expected) => {
    expect(themeColorToNativeColor(color)).toBe(expected)
  })
})

describe("themeColorWithAlpha", () => {
  it.each([
    ["#FFFFFF", 0.5, "rgba(255, 255, 255, 0.5)"],
    ["rgba(10, 20, 30, 0.9)", 0.25, "rgba(10, 20, 30, 0.25)"],
    ["rgb( 1.5,2 , 3)", 1, "rgba(1.5, 2, 3, 1)"],
    ["#fff", 0.5, "#fff"]
  ])("%s at %s is %s", (color, alpha, expected) => {
    expect(themeColorWithAlpha(color, alpha)).toBe(expected)
  })
})

it("measures contrast from none to black on white", () => {
  expect(contrastRatio([0, 0, 0], [255, 255, 255])).toBeCloseTo(21)
  expect(contrastRatio([255, 255, 255], [0, 0, 0])).toBeCloseTo(21)
  expect(contrastRatio([9, 99, 199], [9, 99, 199])).toBe(1)
})

it.each([
  ["darkens on a light surface", "#f7def2", "#db2777", "#c12269"],
  ["leaves what is readable", "#ffffff", "#a82c87", "#a82c87"],
  ["leaves what has an alpha", "#ffffff", "rgba(250, 250, 250, 0.5)", "rgba(250, 250, 250, 0.5)"]
])("readable text: %s", (_, surface, text, expected) => {
  expect(readableOn(surface, text)).toBe(expected)
})

it.each([
  ["light", "#fcfcfc", "#fdfdfd"],
  ["dark", "#0a0a0a", "#0a0a0a"],
  ["light", "#fdf7fd", "#fdf9fd"],
  ["light", "oklch(0.982446 0.010114 325.653)", "#fdf9fd"],
  ["dark", "#1b2821", "#17211c"],
  ["light", "#FFFFFF", "#ffffff"],
  ["light", "#fff", "#fff"]
] as const)("the base of a %s theme's orb on %s is %s", (appearance, canvas, expected) => {
  expect(mixThemePreviewBase({ canvas, accent: "#000000", messageAction: "#000000" }, appearance)).toBe(
    expected
  )
})
