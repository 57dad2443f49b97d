import { type ComponentType, type ReactNode, useId } from "react"
import type { RichSvgNode, SanitizedRichSvg, SvgElementName } from "../../blocks/svg/sanitizeRichSvg"
import {
  ROOT_SVG_CONTEXT,
  svgChildContext,
  svgElementProps,
  type SvgPalette,
  type SvgRenderContext,
  withOwnIds
} from "../../blocks/svg/svgPaint"
import { useRichPalette } from "../useRichPalette"
import * as Kit from "./svgElements"

const ELEMENTS = {
  g: Kit.G,
  path: Kit.Path,
  rect: Kit.Rect,
  circle: Kit.Circle,
  ellipse: Kit.Ellipse,
  line: Kit.Line,
  polyline: Kit.Polyline,
  polygon: Kit.Polygon,
  text: Kit.SvgText,
  tspan: Kit.TSpan,
  defs: Kit.Defs,
  marker: Kit.Marker,
  clipPath: Kit.ClipPath
} as unknown as Readonly<Record<SvgElementName, ComponentType<{ readonly children: ReactNode }>>>

interface Look {
  readonly palette: SvgPalette
  /** Put before each id in the drawing, so that it is unique on the page. */
  readonly id: string
}

const draw = (
  nodes: ReadonlyArray<RichSvgNode>,
  context: SvgRenderContext,
  look: Look
): ReadonlyArray<ReactNode> =>
  nodes.map((node, index) => {
    if (typeof node === "string") return node
    const Element = ELEMENTS[node.name]
    return (
      <Element key={index} {...withOwnIds(svgElementProps(node, context, look.palette), look.id)}>
        {draw(node.children, svgChildContext(node, context), look)}
      </Element>
    )
  })

interface SvgDrawingProps {
  readonly drawing: SanitizedRichSvg
  readonly width: number
  readonly height: number
}

/** What an agent has drawn, in the colours of a card. */
export function SvgDrawing({ drawing: { root, viewBox }, height, width }: SvgDrawingProps) {
  const { svg: palette } = useRichPalette()
  const id = useId()
  return (
    <Kit.Svg
      width={width}
      height={height}
      viewBox={viewBox.join(" ")}
      color={palette.text}
      fill={palette.text}
    >
      {draw([Kit.readyToDraw(root)], ROOT_SVG_CONTEXT, { palette, id })}
    </Kit.Svg>
  )
}
