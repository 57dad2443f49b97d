import type { RichSvgElement } from "./sanitizeRichSvg"
import { COLORED_BY_ITSELF, type SvgProps } from "./svgAttributes"

/** If an element names several colours, the first one in this list counts. */
const COLOR_NAMES = ["blue", "teal", "green", "amber", "red", "gray"] as const

type SvgColorName = (typeof COLOR_NAMES)[number]

/** All colours that a drawing may have: it names them, and the theme says what they are. */
export interface SvgPalette {
  /** The background of the drawing. */
  readonly ground: string
  readonly text: string
  readonly textSecondary: string
  readonly borderStrong: string
  readonly colors: Readonly<Record<SvgColorName, { readonly line: string; readonly fill: string }>>
}

/** What an element inherits from those around it. A colour that it names counts for its children, and not for itself. */
export interface SvgRenderContext {
  readonly color: SvgColorName | null
  readonly insideMarker: boolean
}

export const ROOT_SVG_CONTEXT: SvgRenderContext = { color: null, insideMarker: false }

export const svgChildContext = (
  { classes, name }: RichSvgElement,
  parent: SvgRenderContext
): SvgRenderContext => ({
  color: COLOR_NAMES.find((color) => classes.includes(`c-${color}`)) ?? parent.color,
  insideMarker: parent.insideMarker || name === "marker"
})

const textPaint = ({ classes }: RichSvgElement, color: string | undefined, palette: SvgPalette): SvgProps => {
  const fill = classes.includes("ts") ? palette.textSecondary : (color ?? palette.text)
  if (classes.includes("th")) return { fill, fontSize: 14, fontWeight: "500" }
  return { fill, fontSize: classes.includes("ts") ? 12 : 13 }
}

const resolvePaint = (
  { classes, name, props }: RichSvgElement,
  { color, insideMarker }: SvgRenderContext,
  { borderStrong, colors, ground }: SvgPalette
): SvgProps => {
  const edge = { fill: "none", stroke: borderStrong, strokeWidth: 1.5 }
  const arrowhead = { fill: borderStrong, stroke: "none" }
  const isEdge = classes.includes("edge")
  const own = color === null ? null : colors[color]
  switch (name) {
    case "rect":
    case "circle":
    case "ellipse":
    case "polygon":
      if (own !== null) return { fill: own.fill, stroke: own.line, strokeWidth: 1.2 }
      if (isEdge) return edge
      if (name === "polygon" && insideMarker) return arrowhead
      // A shape filled like the background hides the ends of lines that lead to its middle: they would cross its words.
      return props["fill"] === COLORED_BY_ITSELF ? { ...edge, fill: ground } : {}
    case "path":
      if (isEdge) return edge
      if (own !== null) return { stroke: own.line, strokeWidth: 1.2 }
      return insideMarker ? arrowhead : {}
    case "line":
      return insideMarker && !isEdge ? arrowhead : edge
    case "polyline":
      return edge
    default:
      return {}
  }
}

/** What the markup says of an element, overridden by what the theme says. */
export const svgElementProps = (
  element: RichSvgElement,
  context: SvgRenderContext,
  palette: SvgPalette
): SvgProps => {
  const { name, props } = element
  if (name === "text") {
    const { fontWeight: _weight, stroke: _stroke, ...others } = props
    return {
      ...others,
      ...textPaint(element, context.color === null ? undefined : palette.colors[context.color].line, palette)
    }
  }
  // A path is a line unless it says otherwise.
  return { ...(name === "path" && { fill: "none" }), ...props, ...resolvePaint(element, context, palette) }
}

/** Browsers look for ids in the whole page, where other drawings have an "arrow" of their own. */
export const withOwnIds = (props: SvgProps, drawing: string): SvgProps =>
  Object.fromEntries(
    Object.entries(props).map(([name, value]) => {
      if (name === "id") return [name, `${drawing}${value}`]
      return [name, typeof value === "string" ? value.replace(/^url\(#/, `url(#${drawing}`) : value]
    })
  )
