import type { ComponentType, ReactNode } from "react"
import { View } from "react-native"
import type { RichSvgNode, SvgElementName } from "../../blocks/svg/sanitizeRichSvg"
import {
  ROOT_SVG_CONTEXT,
  svgChildContext,
  svgElementProps,
  type SvgPalette,
  type SvgRenderContext
} from "../../blocks/svg/svgPaint"
import type { CardProps } from "../cardProps"
import {
  Circle,
  ClipPath,
  Defs,
  Ellipse,
  G,
  Line,
  Marker,
  Path,
  Polygon,
  Polyline,
  Rect,
  Svg,
  SvgText,
  TSpan
} from "../drawing/svgElements"
import { RichCard } from "../RichCard"
import { useCardContentWidth } from "../useCardContentWidth"
import { useRichPalette } from "../useRichPalette"

const ELEMENTS = {
  g: G,
  path: Path,
  rect: Rect,
  circle: Circle,
  ellipse: Ellipse,
  line: Line,
  polyline: Polyline,
  polygon: Polygon,
  text: SvgText,
  tspan: TSpan,
  defs: Defs,
  marker: Marker,
  clipPath: ClipPath
} as unknown as Readonly<Record<SvgElementName, ComponentType<{ readonly children: ReactNode }>>>

const TALLEST = 480

/** The card's padding and border on both sides. */
const INSET = 26

const draw = (
  nodes: ReadonlyArray<RichSvgNode>,
  context: SvgRenderContext,
  palette: SvgPalette
): ReadonlyArray<ReactNode> =>
  nodes.map((node, index) => {
    if (typeof node === "string") return node
    const Element = ELEMENTS[node.name]
    return (
      <Element key={index} {...svgElementProps(node, context, palette)}>
        {draw(node.children, svgChildContext(node, context), palette)}
      </Element>
    )
  })

export function SvgBlockCard({ block: { label, root, viewBox } }: CardProps<"svg">) {
  const { svg: palette } = useRichPalette()
  const { onLayout, width } = useCardContentWidth(INSET)
  const height = Math.min(Math.round((width * viewBox[3]) / viewBox[2]), TALLEST)
  return (
    <RichCard className="p-3">
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel={label ?? "示意图"}
        onLayout={onLayout}
        style={height > 0 && { height }}
      >
        {height > 0 && (
          <Svg
            width={width}
            height={height}
            viewBox={viewBox.join(" ")}
            color={palette.text}
            fill={palette.text}
          >
            {draw([root], ROOT_SVG_CONTEXT, palette)}
          </Svg>
        )}
      </View>
    </RichCard>
  )
}
