import type { ChartBlock, ChartSeries } from "../kinds/chart"
import { chartLabelIndexes, estimateTextWidth, fitChartLabel } from "./chartLabels"
import { formatChartNumber, niceTicks } from "./chartNumbers"

export interface ChartGeometryInput extends Pick<ChartBlock, "categories" | "series" | "type"> {
  readonly width: number
  readonly height: number
  readonly fontSize: number
}

interface ChartPoint {
  readonly index: number
  readonly x: number
  readonly y: number
}

/** Where everything of a chart lies, in pixels from its top left corner. */
export interface ChartGeometry {
  readonly plot: {
    readonly left: number
    readonly right: number
    readonly top: number
    readonly bottom: number
  }
  readonly ticks: ReadonlyArray<{ readonly y: number; readonly label: string }>
  /** The line on which bars stand. Bars of negative values hang below it. */
  readonly baselineY: number
  readonly categoryX: ReadonlyArray<number>
  readonly xLabels: ReadonlyArray<{
    readonly index: number
    readonly x: number
    readonly label: string
    readonly anchor: "start" | "middle" | "end"
  }>
  readonly xLabelY: number
  /** One line for each series. Empty for a bar chart. */
  readonly lines: ReadonlyArray<{ readonly path: string; readonly points: ReadonlyArray<ChartPoint> }>
  readonly bars: ReadonlyArray<{
    readonly seriesIndex: number
    readonly categoryIndex: number
    readonly x: number
    readonly y: number
    readonly width: number
    readonly height: number
  }>
}

const BAR_GAP = 2
/** The bars of one category together fill this share of its width. */
const BARS_SHARE = 0.82

const round = (pixels: number) => Math.floor(100 * pixels + 0.5) / 100

const hasValue = (value: number | null | undefined): value is number => value !== null && value !== undefined

/** The axis includes zero, except for lines whose values lie close together: they would all look flat. */
const valueRange = (type: ChartBlock["type"], series: ReadonlyArray<ChartSeries>) => {
  const values = series.flatMap((each) => each.values.filter(hasValue))
  const [lowest, highest] = values.length === 0 ? [0, 1] : [Math.min(...values), Math.max(...values)]
  const isTight = type === "line" && lowest > 0 && (highest - lowest) / highest < 0.5
  return {
    isTight,
    lowest: isTight ? lowest : Math.min(0, lowest),
    highest: isTight ? highest : Math.max(0, highest)
  }
}

export const computeChartGeometry = (input: ChartGeometryInput): ChartGeometry => {
  const { categories, fontSize, height, series, type, width } = input
  const isLine = type === "line"
  const range = valueRange(type, series)
  const values = niceTicks(range.lowest, range.highest)
  const [min, max] = [values[0]!, values.at(-1)!]

  const labels = values.map(formatChartNumber)
  const left = Math.ceil(Math.max(...labels.map((label) => estimateTextWidth(label, fontSize)))) + 8
  const right = Math.max(left + 1, width - (isLine ? 6 : 2))
  const top = Math.ceil(fontSize / 2) + 4
  const bottom = height - fontSize - 10
  const yOf = (value: number) => bottom - ((value - min) / (max - min || 1)) * (bottom - top)
  const baseline = range.isTight ? bottom : yOf(0)

  const last = categories.length - 1
  const spacing = (right - left) / (isLine ? Math.max(1, last) : categories.length)
  const xOf = (category: number) => left + spacing * (isLine ? category : category + 0.5)

  const labelWidth = Math.min(
    Math.max(...categories.map((category) => estimateTextWidth(category, fontSize))),
    5 * fontSize
  )
  const named = chartLabelIndexes(categories.length, spacing, labelWidth)
  const labelRoom = Math.max(3 * fontSize, spacing * (named.length < 2 ? 1 : named[1]! - named[0]!))
  const anchorOf = (category: number) => {
    if (!isLine || (category > 0 && category < last)) return "middle"
    return category === 0 ? "start" : "end"
  }

  const lineOf = (each: ChartSeries) => {
    const points: Array<ChartPoint> = []
    let path = ""
    each.values.forEach((value, index) => {
      if (!hasValue(value)) return
      const point = { index, x: round(xOf(index)), y: round(yOf(value)) }
      path += `${hasValue(each.values[index - 1]) ? " L" : " M"} ${point.x} ${point.y}`
      points.push(point)
    })
    return { path: path.trim(), points }
  }

  const barWidth = Math.max(1, (BARS_SHARE * spacing - BAR_GAP * (series.length - 1)) / series.length)
  const barsOf = (each: ChartSeries, seriesIndex: number) =>
    each.values.flatMap((value, categoryIndex) => {
      if (!hasValue(value)) return []
      const groupX = left + spacing * (categoryIndex + (1 - BARS_SHARE) / 2)
      const y = yOf(value)
      return [
        {
          seriesIndex,
          categoryIndex,
          x: round(groupX + seriesIndex * (barWidth + BAR_GAP)),
          y: round(Math.min(y, baseline)),
          width: round(barWidth),
          height: round(Math.abs(y - baseline))
        }
      ]
    })

  return {
    plot: { left, right, top, bottom },
    ticks: values.map((value, index) => ({ y: round(yOf(value)), label: labels[index]! })),
    baselineY: round(baseline),
    categoryX: categories.map((_, index) => round(xOf(index))),
    xLabels: named.map((index) => ({
      index,
      x: round(xOf(index)),
      label: fitChartLabel(categories[index]!, labelRoom, fontSize),
      anchor: anchorOf(index)
    })),
    xLabelY: height - 4,
    lines: isLine ? series.map(lineOf) : [],
    bars: isLine ? [] : series.flatMap(barsOf)
  }
}

/** The category nearest to `x`; of two that are equally near, the left one. */
export const nearestChartCategory = ({ categoryX }: ChartGeometry, x: number): number | null => {
  let nearest: number | null = null
  for (const [index, position] of categoryX.entries()) {
    if (nearest === null || Math.abs(position - x) < Math.abs(categoryX[nearest]! - x)) nearest = index
  }
  return nearest
}

export const chartSubtitle = ({ unit, xLabel, yLabel }: ChartBlock): string | null => {
  const value = yLabel !== null && unit !== null ? `${yLabel}（${unit}）` : (yLabel ?? unit)
  return [value, xLabel].filter((part) => part !== null).join(" · ") || null
}
