import { expect, it } from "vitest"
import {
  deriveCenteredContentHorizontalPadding,
  deriveThreadFeedInitialContentInset,
  deriveThreadWorkLogSizing
} from "./threadGeometry"

it.each([
  [1000, 560, 16, 236],
  [1001, 560, 16, 236.5],
  [500, 560, 16, 16],
  [1000, null, 16, 16],
  [1000, 0, 16, 16],
  [Number.NaN, 560, -4, 0]
])("a pane of %d with a column of %s and at least %d has %d on each side", (...given) => {
  const [viewportWidth, maxContentWidth, minimumPadding, expected] = given
  expect(deriveCenteredContentHorizontalPadding({ viewportWidth, maxContentWidth, minimumPadding })).toBe(
    expected
  )
})

it.each([
  ["android", false, 120, { bottom: 120 }],
  ["android", false, -8, { bottom: 0 }],
  ["android", true, 120, undefined],
  ["ios", false, 120, undefined]
] as const)("a list on %s (automatic: %s) begins with %d below it as %o", (...given) => {
  const [platform, usesNativeAutomaticInsets, bottomContentInset, expected] = given
  expect(
    deriveThreadFeedInitialContentInset({ platform, usesNativeAutomaticInsets, bottomContentInset })
  ).toEqual(expected)
})

it.each([
  [16, 1, { textSizeKey: "16:1", estimatedRowHeight: 28, fixedRowHeight: 28 }],
  [22, 1.3, { textSizeKey: "22:1.3", estimatedRowHeight: 34 }],
  [16, 2, { textSizeKey: "16:2", estimatedRowHeight: 38 }]
])("rows of a work log at %d, enlarged %d times, are %o", (baseFontSize, fontScale, expected) => {
  expect(deriveThreadWorkLogSizing({ baseFontSize, fontScale })).toEqual(expected)
})
