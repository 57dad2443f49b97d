import { linearChannel, oklabToRgb, parseHex, parseOklch, rgbToHex, type Rgb } from "./oklab"

const NUMBER = String.raw`(?:\d+\.?\d*|\.\d+)`
const WHOLE_OKLCH = new RegExp(
  String.raw`^oklch\(\s*${NUMBER}\s+${NUMBER}\s+-?${NUMBER}(?:\s*/\s*(${NUMBER}))?\s*\)$`
)
const RGB_CHANNELS = new RegExp(String.raw`^rgba?\(\s*(${NUMBER})\s*,\s*(${NUMBER})\s*,\s*(${NUMBER})`)

/**
 * Phones and the styling runtime do not read OKLCH: such a colour becomes "#rrggbb", or "rgba(…)"
 * when it is not opaque. Anything else comes back as it is.
 */
export const themeColorToNativeColor = (color: string): string => {
  const match = WHOLE_OKLCH.exec(color)
  const oklab = match && parseOklch(color)
  if (!oklab) return color
  const rgb = oklabToRgb(oklab)
  const alpha = Number(match[1] ?? 1)
  return alpha < 1 ? `rgba(${rgb.join(", ")}, ${Math.round(alpha * 10_000) / 10_000})` : rgbToHex(rgb)
}

/** The colour with this alpha in place of its own. Takes "#rrggbb", "rgb(…)" and "rgba(…)". */
export const themeColorWithAlpha = (color: string, alpha: number): string => {
  const channels = parseHex(color) ?? RGB_CHANNELS.exec(color)?.slice(1)
  return channels ? `rgba(${channels.join(", ")}, ${alpha})` : color
}

const luminance = ([red, green, blue]: Rgb): number =>
  0.2126 * linearChannel(red) + 0.7152 * linearChannel(green) + 0.0722 * linearChannel(blue)

/** The contrast of two colours: from 1 for the same colour to 21 for black on white. */
export const contrastRatio = (one: Rgb, other: Rgb): number => {
  const [a, b] = [luminance(one), luminance(other)]
  return (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05)
}

/** The contrast that text of ordinary size needs to be readable (WCAG 2, level AA). */
const READABLE_CONTRAST = 4.5
const BLACK: Rgb = [0, 0, 0]
const WHITE: Rgb = [255, 255, 255]
const MIXING_STEPS = 12

/**
 * Moves a text colour towards black or white, no further than it takes to be readable on `surface`. A theme's
 * own colour that reaches the contrast `tolerated` is left alone.
 */
export const readableOn = (surface: string, text: string, tolerated = READABLE_CONTRAST): string => {
  const background = parseHex(surface)
  const start = parseHex(text)
  if (!background || !start || contrastRatio(start, background) >= tolerated) return text
  const target = contrastRatio(WHITE, background) > contrastRatio(BLACK, background) ? WHITE : BLACK
  const mixed = (channel: 0 | 1 | 2, share: number) =>
    Math.round(start[channel] + (target[channel] - start[channel]) * share)
  let low = 0
  let high = 1
  let best = target
  for (let step = 0; step < MIXING_STEPS; step++) {
    const share = (low + high) / 2
    const candidate: Rgb = [mixed(0, share), mixed(1, share), mixed(2, share)]
    if (contrastRatio(candidate, background) >= READABLE_CONTRAST) {
      best = candidate
      high = share
    } else {
      low = share
    }
  }
  return rgbToHex(best)
}
