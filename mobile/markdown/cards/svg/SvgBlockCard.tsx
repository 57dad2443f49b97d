import { type ComponentType, type ReactNode, useId } from "react"
import { View } from "react-native"
import { type RichSvgNode, spokenDrawing, type SvgElementName } from "../../blocks/svg/sanitizeRichSvg"
import {
  ROOT_SVG_CONTEXT,
  svgChildContext,
  svgElementProps,
  type SvgPalette,
  type SvgRenderContext,
  withOwnIds
} from "../../blocks/svg/svgPaint"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { Sideways } from "../../text/views/elements"
import type { CardProps } from "../cardProps"
import * as Kit from "../drawing/svgElements"
import { RichCard } from "../RichCard"
import { useCardContentWidth } from "../useCardContentWidth"
import { useRichPalette } from "../useRichPalette"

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

const TALLEST = 480

/** Smaller than this, the words in a drawing cannot be read: it is wider than the card then, and moves sideways. */
const LEAST_SCALE = 0.85
const USUAL_FONT_SIZE = 16

/** The card's padding and border on both sides. */
const INSET = 26

interface Look {
  readonly palette: SvgPalette
  /** Names the drawing on the page. */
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

export function SvgBlockCard({ block }: CardProps<"svg">) {
  const { root, viewBox } = block
  const { svg: palette } = useRichPalette()
  const id = useId()
  const { onLayout, width: room } = useCardContentWidth(INSET)
  const { baseFontSize } = useAppearancePreferences().appearance
  const least = (LEAST_SCALE * baseFontSize) / USUAL_FONT_SIZE
  const scale = Math.min(Math.max(room / viewBox[2], least), TALLEST / viewBox[3])
  const width = Math.round(viewBox[2] * scale)
  const height = Math.round(viewBox[3] * scale)
  return (
    <RichCard className="p-3">
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel={spokenDrawing(block)}
        onLayout={onLayout}
      >
        {room > 0 && (
          <Sideways>
            <View className="mx-auto shrink-0" style={{ width, height }}>
              <Kit.Svg
                width={width}
                height={height}
                viewBox={viewBox.join(" ")}
                color={palette.text}
                fill={palette.text}
              >
                {draw([Kit.readyToDraw(root)], ROOT_SVG_CONTEXT, { palette, id })}
              </Kit.Svg>
            </View>
          </Sideways>
        )}
      </View>
    </RichCard>
  )
}
