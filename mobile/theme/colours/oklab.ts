/** A colour in Oklab, where equal steps look equally large. */
interface Oklab {
  readonly l: number
  readonly a: number
  readonly b: number
}

/** Red, green and blue from 0 to 255. */
export type Rgb = readonly [number, number, number]

const NUMBER = String.raw`(?:\d+\.?\d*|\.\d+)`
const OKLCH = new RegExp(String.raw`^oklch\(\s*(${NUMBER})\s+(${NUMBER})\s+(-?${NUMBER})`)
const HEX = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i

/** Reads the three numbers of "oklch(L C H"; what follows them, an alpha for one, is not looked at. */
export const parseOklch = (color: string): Oklab | null => {
  const match = OKLCH.exec(color)
  if (!match) return null
  const chroma = Number(match[2])
  const hue = (Number(match[3]) * Math.PI) / 180
  return { l: Number(match[1]), a: chroma * Math.cos(hue), b: chroma * Math.sin(hue) }
}

export const parseHex = (color: string): Rgb | null => {
  const match = HEX.exec(color)
  return match && [parseInt(match[1]!, 16), parseInt(match[2]!, 16), parseInt(match[3]!, 16)]
}

export const rgbToHex = (rgb: Rgb): string =>
  `#${rgb.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`

/** Takes the gamma out of one channel: 0 to 255 becomes an amount of light from 0 to 1. */
export const linearChannel = (channel: number): number => {
  const c = channel / 255
  return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
}

/** Light that the screen cannot show is cut off channel by channel. */
const encodeChannel = (light: number): number => {
  const c = light <= 0.0031308 ? 12.92 * light : 1.055 * light ** (1 / 2.4) - 0.055
  return Math.round(Math.min(1, Math.max(0, c)) * 255)
}

export const oklabToRgb = ({ l, a, b }: Oklab): Rgb => {
  const long = (l + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const medium = (l - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const short = (l - 0.0894841775 * a - 1.291485548 * b) ** 3
  return [
    encodeChannel(4.0767416621 * long - 3.3077115913 * medium + 0.2309699292 * short),
    encodeChannel(-1.2684380046 * long + 2.6097574011 * medium - 0.3413193965 * short),
    encodeChannel(-0.0041960863 * long - 0.7034186147 * medium + 1.707614701 * short)
  ]
}

export const oklabToHex = (color: Oklab): string => rgbToHex(oklabToRgb(color))

export const parseHexAsOklab = (color: string): Oklab | null => {
  const rgb = parseHex(color)
  if (!rgb) return null
  const [red, green, blue] = [linearChannel(rgb[0]), linearChannel(rgb[1]), linearChannel(rgb[2])]
  const long = Math.cbrt(0.4122214708 * red + 0.5363325363 * green + 0.0514459929 * blue)
  const medium = Math.cbrt(0.2119034982 * red + 0.6806995451 * green + 0.1073969566 * blue)
  const short = Math.cbrt(0.0883024619 * red + 0.2817188376 * green + 0.6299787005 * blue)
  return {
    l: 0.2104542553 * long + 0.793617785 * medium - 0.0040720468 * short,
    a: 1.9779984951 * long - 2.428592205 * medium + 0.4505937099 * short,
    b: 0.0259040371 * long + 0.7827717662 * medium - 0.808675766 * short
  }
}

export const mixOklab = (color: Oklab, target: Oklab, weight: number): Oklab => ({
  l: weight * color.l + (1 - weight) * target.l,
  a: weight * color.a + (1 - weight) * target.a,
  b: weight * color.b + (1 - weight) * target.b
})
