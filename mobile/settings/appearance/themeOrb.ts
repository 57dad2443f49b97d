import type { ThemeAppearance } from "../../theme/catalogue/theme"
import {
  mixThemePreviewBase,
  THEME_PREVIEW_RENDER_SPECS,
  type ThemePreviewColors
} from "../../theme/catalogue/themePreview"

interface Stop {
  readonly offset: number
  readonly opacity: number
}

/** The glow reaches the corner that is farthest from its middle. */
const glow = (id: string, [x, y]: readonly [number, number], color: string, stops: ReadonlyArray<Stop>) => {
  const radius = Math.hypot(Math.max(x, 1 - x), Math.max(y, 1 - y))
  const drawn = [...stops, { offset: 1, opacity: 0 }].map(
    ({ offset, opacity }) => `<stop offset="${offset}" stop-color="${color}" stop-opacity="${opacity}"/>`
  )
  return `<radialGradient id="${id}" cx="${x}" cy="${y}" fx="${x}" fy="${y}" r="${radius}">${drawn.join("")}</radialGradient>`
}

const disc = (fill: string) => `<circle cx="32" cy="32" r="32" fill="${fill}"/>`

/** A theme in one glance, as a drawing of 64 by 64. */
export const themeOrb = (colors: ThemePreviewColors, appearance: ThemeAppearance): string => {
  const { accent, action } = THEME_PREVIEW_RENDER_SPECS[appearance]
  const glows = [
    glow("action", action.center, colors.messageAction, [
      { offset: 0, opacity: action.startOpacity },
      { offset: action.endOffset, opacity: 0 }
    ]),
    glow("accent", accent.center, colors.accent, [
      { offset: 0, opacity: 1 },
      { offset: accent.middleOffset, opacity: accent.middleOpacity },
      { offset: accent.endOffset, opacity: 0 }
    ])
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><defs>${glows.join("")}</defs>${disc(mixThemePreviewBase(colors, appearance))}${disc("url(#action)")}${disc("url(#accent)")}</svg>`
}
