import type { View } from "../view.ts"
import { colourOf } from "./colour.ts"

type Props = View["props"]

const TAGS: Readonly<Record<string, string>> = {
  RNSVGGroup: "g",
  RNSVGPath: "path",
  RNSVGCircle: "circle",
  RNSVGEllipse: "ellipse",
  RNSVGRect: "rect",
  RNSVGLine: "line",
  RNSVGDefs: "defs",
  RNSVGMask: "mask",
  RNSVGClipPath: "clipPath",
  RNSVGLinearGradient: "linearGradient",
  RNSVGRadialGradient: "radialGradient",
  RNSVGText: "text",
  RNSVGTSpan: "tspan"
}
const GEOMETRY = "d x y dx dy cx cy r rx ry fx fy x1 x2 y1 y2 width height opacity".split(" ")
const FONT = ["fontFamily", "fontSize", "fontStyle", "fontWeight", "textAnchor"]
const UNITS = ["objectBoundingBox", "userSpaceOnUse"]

interface Brush {
  readonly type: number
  readonly payload?: unknown
  readonly brushRef?: string
}

/** Names are unique within one drawing only. In a page with many drawings, each name gets the drawing's number. */
const paintOf = (brush: Brush | null | undefined, drawing: number): string => {
  if (brush == null) return "none"
  if (brush.type === 1) return `url(#${drawing}-${brush.brushRef})`
  return brush.type === 0 ? colourOf(brush.payload) : "currentColor"
}

/** What a shape says itself; anything else it has from those around it. */
const STYLES: Readonly<Record<string, (value: never, drawing: number) => unknown>> = {
  fill: paintOf,
  stroke: paintOf,
  fillOpacity: Number,
  fillRule: (rule: number) => ["evenodd", "nonzero"][rule],
  strokeWidth: String,
  strokeOpacity: Number,
  strokeDasharray: (lengths: ReadonlyArray<unknown> | null) => lengths?.join(" ") ?? "none",
  strokeDashoffset: Number,
  strokeLinecap: (cap: number) => ["butt", "round", "square"][cap],
  strokeLinejoin: (join: number) => ["miter", "round", "bevel"][join]
}

const inKebabCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)

const stopsOf = (gradient: ReadonlyArray<number>): string =>
  gradient
    .flatMap((offset, index) =>
      index % 2 === 0 ? [`<stop offset="${offset}" stop-color="${colourOf(gradient[index + 1])}"/>`] : []
    )
    .join("")

const shapeOf = ({ children, kind, props }: View, drawing: number): string => {
  const tag = TAGS[kind]
  if (tag === undefined) return ""
  const attributes: Record<string, unknown> = {}
  for (const name of GEOMETRY) attributes[name] = props[name]
  for (const name of (props["propList"] ?? []) as ReadonlyArray<string>) {
    attributes[inKebabCase(name)] = STYLES[name]?.(props[name] as never, drawing)
  }
  for (const name of FONT) attributes[inKebabCase(name)] = (props["font"] as Props | undefined)?.[name]
  // The system takes ellipses, a page only circles.
  if (kind === "RNSVGRadialGradient") attributes["r"] = props["rx"]
  const { clipPath, gradient, gradientTransform, gradientUnits, mask, matrix, name } = props
  if (name) attributes["id"] = `${drawing}-${String(name)}`
  if (mask) attributes["mask"] = `url(#${drawing}-${String(mask)})`
  if (clipPath) attributes["clip-path"] = `url(#${drawing}-${String(clipPath)})`
  if (matrix) attributes["transform"] = `matrix(${String(matrix)})`
  if (gradientTransform) attributes["gradientTransform"] = `matrix(${String(gradientTransform)})`
  if (gradient) attributes["gradientUnits"] = UNITS[Number(gradientUnits ?? 0)]
  const said = Object.entries(attributes).flatMap(([attribute, value]) =>
    value == null ? [] : [`${attribute}="${String(value)}"`]
  )
  const inside = gradient
    ? stopsOf(gradient as ReadonlyArray<number>)
    : String(props["content"] ?? "") + children.map((child) => shapeOf(child, drawing)).join("")
  return `<${tag} ${said.join(" ")}>${inside}</${tag}>`
}

const viewBoxOf = ({ minX, minY, vbHeight, vbWidth }: Props): string =>
  vbWidth ? `viewBox="${[minX ?? 0, minY ?? 0, vbWidth, vbHeight].join(" ")}"` : ""

export const svgOf = ({ children, props, tag }: View): string =>
  `<svg width="100%" height="100%" ${viewBoxOf(props)} style="display:block;color:${colourOf(props["color"])}">
${children.map((child) => shapeOf(child, tag)).join("")}</svg>`
