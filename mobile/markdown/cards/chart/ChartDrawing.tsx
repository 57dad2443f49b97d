import { type ComponentRef, useRef } from "react"
import { type GestureResponderEvent, Pressable, type View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { computeChartGeometry, nearestChartCategory } from "../../blocks/chart/chartGeometry"
import type { ChartBlock } from "../../blocks/kinds/chart"
import { Circle, G, Line, Path, Rect, Svg, SvgText } from "../drawing/svgElements"
import { useCardContentWidth } from "../useCardContentWidth"
import { useRichPalette } from "../useRichPalette"

const CHART_HEIGHT = 196

/** The card's padding and border on both sides. */
const INSET = 34

/** Chart text is smaller than the text around it, and grows with it. */
const fontSizeFor = (baseFontSize: number) => Math.max(10, Math.round((11 * baseFontSize) / 16))

export interface ChartDrawingProps {
  readonly block: ChartBlock
  readonly selected: number | null
  readonly onSelect: (category: number | null) => void
}

export function ChartDrawing({ block, onSelect, selected }: ChartDrawingProps) {
  const { categories, series, title, type } = block
  const { onLayout, width } = useCardContentWidth(INSET)
  const fontSize = fontSizeFor(useAppearancePreferences().appearance.baseFontSize)
  const palette = useRichPalette()
  const area = useRef<ComponentRef<typeof View>>(null)
  const geometry =
    width > 0
      ? computeChartGeometry({ categories, series, type, width, height: CHART_HEIGHT, fontSize })
      : null
  const colorOf = (seriesIndex: number) => palette.series[seriesIndex % palette.series.length]!

  const press = ({ nativeEvent: { pageX } }: GestureResponderEvent) =>
    area.current?.measureInWindow((left) => {
      const category = geometry && nearestChartCategory(geometry, pageX - left)
      onSelect(category === selected ? null : category)
    })

  return (
    <Pressable
      ref={area}
      accessibilityRole="button"
      accessibilityLabel={`${title ?? "图表"}，${type === "line" ? "折线图" : "柱状图"}`}
      accessibilityHint="点按查看该处数值"
      onLayout={onLayout}
      onPress={press}
      style={{ height: CHART_HEIGHT }}
    >
      {geometry && (
        // A browser's letters may be wider than estimated, and an amount must not lose its first figure.
        <Svg width={width} height={CHART_HEIGHT} style={{ overflow: "visible" }}>
          {geometry.ticks.map(({ label, y }, index) => (
            <G key={index}>
              <Line
                x1={geometry.plot.left}
                x2={geometry.plot.right}
                y1={y}
                y2={y}
                stroke={palette.borderSubtle}
              />
              <SvgText
                x={geometry.plot.left - 6}
                y={y + 0.35 * fontSize}
                textAnchor="end"
                fontSize={fontSize}
                fill={palette.muted}
              >
                {label}
              </SvgText>
            </G>
          ))}
          {[...new Set([geometry.baselineY, geometry.plot.bottom])].map((y) => (
            <Line
              key={y}
              x1={geometry.plot.left}
              x2={geometry.plot.right}
              y1={y}
              y2={y}
              stroke={palette.border}
            />
          ))}
          {geometry.bars.map(({ categoryIndex, seriesIndex, ...bar }) => (
            <Rect
              key={`${seriesIndex}:${categoryIndex}`}
              {...bar}
              rx={Math.min(2, bar.width / 2)}
              fill={colorOf(seriesIndex)}
              opacity={selected === null || selected === categoryIndex ? 0.85 : 0.4}
            />
          ))}
          {geometry.lines.map(({ path, points }, seriesIndex) => (
            <G key={seriesIndex}>
              <Path
                d={path}
                fill="none"
                stroke={colorOf(seriesIndex)}
                strokeWidth={2}
                strokeLinecap="round"
                strokeLinejoin="round"
              />
              {points.map(({ index, x, y }) => (
                <Circle
                  key={index}
                  cx={x}
                  cy={y}
                  r={index === selected ? 4 : 3}
                  fill={colorOf(seriesIndex)}
                  stroke={palette.card}
                  strokeWidth={1.5}
                />
              ))}
            </G>
          ))}
          {selected !== null && (
            <Line
              x1={geometry.categoryX[selected]}
              x2={geometry.categoryX[selected]}
              y1={geometry.plot.top}
              y2={geometry.plot.bottom}
              stroke={palette.muted}
              strokeDasharray="3 3"
            />
          )}
          {geometry.xLabels.map(({ anchor, index, label, x }) => (
            <SvgText
              key={index}
              x={x}
              y={geometry.xLabelY}
              textAnchor={anchor}
              fontSize={fontSize}
              fill={palette.muted}
            >
              {label}
            </SvgText>
          ))}
        </Svg>
      )}
    </Pressable>
  )
}
