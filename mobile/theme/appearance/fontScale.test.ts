import { expect, it } from "vitest"
import {
  normalizeBaseFontSize,
  resolveAppearancePreferences,
  resolveMarkdownFontSizes,
  resolveTextScaleVariables
} from "./fontScale"

it.each([
  [11, [8, 10, 8, 11, 9, 12, 10, 13, 11, 16, 12, 16, 14, 19, 18, 22, 21, 25]],
  [16, [11, 14, 12, 16, 13, 17, 14, 19, 16, 23, 18, 23, 21, 28, 26, 32, 30, 36]],
  [22, [15, 19, 17, 22, 18, 23, 19, 26, 22, 32, 25, 32, 29, 39, 36, 44, 41, 50]]
])("sizes and line heights at a base of %i", (base, expected) => {
  expect(Object.values(resolveTextScaleVariables(base))).toEqual(expected)
})

it.each([
  [11, { m: 12, s: 11, h1: 16, h2: 14, h3: 13, h4: 12, bodyLineHeight: 19, codeBlockLineHeight: 16 }],
  [16, { m: 17, s: 15, h1: 22, h2: 20, h3: 18, h4: 16, bodyLineHeight: 27, codeBlockLineHeight: 20 }],
  [22, { m: 23, s: 20, h1: 30, h2: 27, h3: 24, h4: 22, bodyLineHeight: 37, codeBlockLineHeight: 25 }]
])("long texts at a base of %i", (base, expected) => {
  expect(resolveMarkdownFontSizes(base)).toMatchObject(expected)
})

it.each([
  [10.4, 11],
  [16.5, 17],
  [22.6, 22],
  ["18", 16],
  [Infinity, 16]
])("a stored size of %s counts as %i", (stored, expected) => {
  expect(normalizeBaseFontSize(stored)).toBe(expected)
})

it("reads the size under its older name only where the new one is missing", () => {
  expect(resolveAppearancePreferences({ markdownFontSize: 18 }).baseFontSize).toBe(18)
  expect(resolveAppearancePreferences({ baseFontSize: 14, markdownFontSize: 18 }).baseFontSize).toBe(14)
  expect(resolveAppearancePreferences(null).baseFontSize).toBe(16)
})
