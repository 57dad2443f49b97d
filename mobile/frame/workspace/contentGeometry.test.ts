import { expect, it } from "vitest"
import { deriveCenteredContentHorizontalPadding, deriveThreadWorkLogSizing } from "./contentGeometry"

it.each([
  [1001, 560, 236.5],
  [500, 560, 16],
  [1000, null, 16],
  [1000, Number.POSITIVE_INFINITY, 16],
  [Number.NaN, 560, 16]
])(
  "a window of %d with content of %d keeps %d free at either side",
  (viewportWidth, maxContentWidth, free) => {
    expect(
      deriveCenteredContentHorizontalPadding({ viewportWidth, maxContentWidth, minimumPadding: 16 })
    ).toBe(free)
  }
)

it.each([
  [16, 1, { textSizeKey: "16:1", estimatedRowHeight: 28, fixedRowHeight: 28 }],
  [22, 1.3, { textSizeKey: "22:1.3", estimatedRowHeight: 34 }],
  [16, 2, { textSizeKey: "16:2", estimatedRowHeight: 38 }]
])(
  "rows of text %d at scale %d are measured once they outgrow their height",
  (baseFontSize, fontScale, sizing) => {
    expect(deriveThreadWorkLogSizing({ baseFontSize, fontScale })).toEqual(sizing)
  }
)
