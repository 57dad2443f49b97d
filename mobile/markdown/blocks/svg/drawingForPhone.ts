import type { RichSvgElement, RichSvgNode } from "./sanitizeRichSvg"
import type { SvgProps } from "./svgAttributes"
import { type PathCommand, parseSvgNumberList, readPathData } from "./svgValues"

// The phone's drawing kit crashes the app on much that a browser draws. Here a drawing is rewritten into what the kit can
// draw.

/** Limit for all coordinates, far outside of any drawing. The kit can't read numbers above 3e38. */
const FARTHEST = 1e9

const near = (value: number) => Math.min(Math.max(value, -FARTHEST), FARTHEST)

const plainCommand = ([letter, ...values]: PathCommand): string => {
  const plain = values.map(near)
  // With a rotation of 0, the kit can't tell where an arc's arrowhead points. 360 draws the same arc.
  if (letter.toLowerCase() === "a" && Math.abs(plain[2]!) < 0.001) plain[2] = 360
  return letter + plain.join(" ")
}

const plainShape = ({ d, points, ...props }: SvgProps): SvgProps => ({
  ...props,
  ...(d !== undefined && { d: (readPathData(String(d)) ?? []).map(plainCommand).join("") }),
  ...(points !== undefined && { points: (parseSvgNumberList(String(points)) ?? []).map(near).join(" ") })
})

/** The elements that can have arrowheads. A group passes its arrowheads on to the lines in it. */
const LINES: ReadonlySet<string> = new Set(["path", "line", "polyline", "polygon"])

const ARROWHEADS: ReadonlySet<string> = new Set(["markerStart", "markerMid", "markerEnd"])

const partOf = (props: SvgProps, isArrowhead: boolean): SvgProps =>
  Object.fromEntries(Object.entries(props).filter(([name]) => ARROWHEADS.has(name) === isArrowhead))

const turnsRound = ({ name, props }: RichSvgElement) =>
  name === "marker" && props["orient"] === "auto-start-reverse"

const turningMarkers = (node: RichSvgNode): ReadonlyArray<string> =>
  typeof node === "string"
    ? []
    : [...(turnsRound(node) ? [`url(#${node.props["id"]})`] : []), ...node.children.flatMap(turningMarkers)]

/** A marker that turns round where a line begins becomes two: the kit knows one direction for each. */
const bothMarkers = (marker: RichSvgElement): ReadonlyArray<RichSvgElement> => {
  const { id, refX = 0, refY = 0 } = marker.props
  const props = { ...marker.props, orient: "auto" }
  const turned = { ...marker, name: "g", props: { transform: `rotate(180 ${refX} ${refY})` } } as const
  return [
    { ...marker, props },
    { ...marker, props: { ...props, id: `${id}-start` }, children: [turned] }
  ]
}

export const drawingForPhone = (root: RichSvgElement): RichSvgElement => {
  const turning = new Set<unknown>(turningMarkers(root))
  const turned = ({ markerStart, ...others }: SvgProps): SvgProps =>
    turning.has(markerStart)
      ? { ...others, markerStart: String(markerStart).replace(/\)$/, "-start)") }
      : { ...others, ...(markerStart !== undefined && { markerStart }) }

  /** `given` are the arrowheads that the element inherits, or null inside an arrowhead, where there are no others. */
  const ready = (element: RichSvgElement, given: SvgProps | null): RichSvgElement => {
    const arrowheads =
      element.name === "marker" ? null : given && { ...given, ...partOf(element.props, true) }
    return {
      ...element,
      props: {
        ...plainShape(partOf(element.props, false)),
        ...(arrowheads && LINES.has(element.name) && turned(arrowheads))
      },
      children: element.children.flatMap((child): ReadonlyArray<RichSvgNode> => {
        if (typeof child === "string") return [child]
        const inner = ready(child, arrowheads)
        return turnsRound(inner) ? bothMarkers(inner) : [inner]
      })
    }
  }
  return ready(root, {})
}
