import {
  isValidPathData,
  isValidTransform,
  parseSvgLength,
  parseSvgNumber,
  parseSvgNumberList
} from "./svgValues"

/** Attributes of a drawn element, by the names that React gives them. */
export type SvgProps = Readonly<Record<string, string | number>>

/** Reads the value of an attribute. Returns null if the value isn't supported. */
type ReadValue = (value: string) => string | number | null

const among =
  (...words: ReadonlyArray<string>): ReadValue =>
  (value) =>
    words.includes(value) ? value : null

/** A length in pixels, and not in "%" or "em". */
const size =
  (isFine: (pixels: number) => boolean): ReadValue =>
  (value) => {
    const length = parseSvgLength(value)
    return typeof length === "number" && isFine(length) ? length : null
  }

const points: ReadValue = (value) => {
  const numbers = parseSvgNumberList(value)
  return numbers !== null && numbers.length >= 2 && numbers.length % 2 === 0 ? numbers.join(" ") : null
}

export const parseViewBox = (value: string): readonly [number, number, number, number] | null => {
  const [x, y, width, height, ...others] = parseSvgNumberList(value) ?? []
  return x !== undefined &&
    y !== undefined &&
    width !== undefined &&
    height !== undefined &&
    others.length === 0 &&
    width > 0 &&
    height > 0
    ? [x, y, width, height]
    : null
}

const dashes: ReadValue = (value) => {
  const lengths = parseSvgNumberList(value)
  return lengths !== null && lengths.length > 0 && lengths.every((length) => length >= 0)
    ? lengths.join(" ")
    : null
}

/** A reference within the same drawing, as in "url(#arrow)". An address could tell a stranger that the reply is being read. */
const fragment: ReadValue = (value) => (/^url\(#[^\s()'"\\]+\)$/.test(value) ? value : null)

const paint: ReadValue = (value) => {
  const name = value.toLowerCase()
  if (name === "currentcolor") return "currentColor"
  return name === "none" ? name : null
}

const BASELINES =
  "alphabetic ideographic middle central mathematical hanging text-top text-bottom text-before-edge text-after-edge"

const baseline: ReadValue = (value) => (value === "auto" ? "baseline" : among(...BASELINES.split(" "))(value))

const WEIGHTS = "normal bold bolder lighter 100 200 300 400 500 600 700 800 900"

/**
 * The attributes that markup may use, by their names in lower case. There are no colours, which come from the theme, and no
 * event handlers, styles or links.
 */
export const ATTRIBUTES: Readonly<Record<string, readonly [property: string, read: ReadValue]>> = {
  ...Object.fromEntries(
    "x y dx dy x1 y1 x2 y2 cx cy r rx ry width height"
      .split(" ")
      .map((name) => [name, [name, parseSvgLength]])
  ),
  opacity: ["opacity", parseSvgNumber],
  refx: ["refX", parseSvgNumber],
  refy: ["refY", parseSvgNumber],
  markerwidth: ["markerWidth", parseSvgNumber],
  markerheight: ["markerHeight", parseSvgNumber],
  "marker-start": ["markerStart", fragment],
  "marker-mid": ["markerMid", fragment],
  "marker-end": ["markerEnd", fragment],
  "clip-path": ["clipPath", fragment],
  d: ["d", (value) => (isValidPathData(value) ? value : null)],
  points: ["points", points],
  transform: ["transform", (value) => (isValidTransform(value) ? value : null)],
  viewbox: ["viewBox", (value) => parseViewBox(value)?.join(" ") ?? null],
  id: ["id", (value) => value || null],
  "text-anchor": ["textAnchor", among("start", "middle", "end")],
  "dominant-baseline": ["alignmentBaseline", baseline],
  "font-size": ["fontSize", size((pixels) => pixels > 0)],
  "font-weight": ["fontWeight", among(...WEIGHTS.split(" "))],
  "stroke-width": ["strokeWidth", size((pixels) => pixels >= 0)],
  "stroke-dasharray": ["strokeDasharray", dashes],
  "stroke-linecap": ["strokeLinecap", among("butt", "round", "square")],
  "stroke-linejoin": ["strokeLinejoin", among("miter", "round", "bevel")],
  orient: [
    "orient",
    (value) => (["auto", "auto-start-reverse"].includes(value) ? value : parseSvgNumber(value))
  ],
  fill: ["fill", paint],
  stroke: ["stroke", paint]
}

/**
 * The fill of a shape for which the markup names a colour. That colour is not used, but neither is the usual fill, which is
 * the colour of text: words in the shape could not be read.
 */
export const COLORED_BY_ITSELF = "transparent"
const CAN_HOLD_WORDS = new Set(["rect", "circle", "ellipse", "polygon"])

/** The attribute without which an element can't be drawn. */
const NEEDED: Readonly<Record<string, string>> = { path: "d", polyline: "points", polygon: "points" }

/** What the markup says of an element, as far as it can be read; null where its shape cannot. */
export const svgPropsOf = (name: string, attributes: ReadonlyMap<string, string>): SvgProps | null => {
  const props: Record<string, string | number> = {}
  for (const [attribute, text] of attributes) {
    const key = attribute.toLowerCase()
    if (!Object.hasOwn(ATTRIBUTES, key)) continue
    const [property, read] = ATTRIBUTES[key]!
    const value = read(text.trim())
    if (value !== null) props[property] ??= value
    else if (key === "fill" && CAN_HOLD_WORDS.has(name)) props["fill"] ??= COLORED_BY_ITSELF
  }
  const needed = NEEDED[name]
  return needed === undefined || needed in props ? props : null
}
