import { expect, it } from "vitest"
import { chart as chartRules, type ChartBlock } from "../kinds/chart"
import { chartSubtitle, computeChartGeometry, nearestChartCategory } from "./chartGeometry"
import { chartLabelIndexes, fitChartLabel } from "./chartLabels"
import { chartValueText, formatChartNumber, niceTicks } from "./chartNumbers"

it.each([
  [0, 87, [0, 25, 50, 75, 100]],
  [0, 30, [0, 10, 20, 30]],
  [-20, 30, [-20, 0, 20, 40]],
  [0, 0, [0, 0.25, 0.5, 0.75, 1]],
  [50, 50, [45, 47.5, 50, 52.5, 55]],
  [-1e308, 1e308, [0, 1, 2, 3, 4]],
  [0, 5e-324, [0, 1, 2, 3, 4]]
])("an axis from %d to %d", (lowest, highest, expected) => {
  expect(niceTicks(lowest, highest)).toEqual(expected)
})

it.each([
  [1.126, "1.13"],
  [0.0385, "0.0385"],
  [-0.0005, "-0.0005"],
  [0.1 + 0.2, "0.3"],
  [-12.5, "-12.5"]
])("%d reads %s", (value, expected) => {
  expect(formatChartNumber(value)).toBe(expected)
})

it("a figure that cannot be drawn is still read as the agent wrote it, and one that is missing as missing", () => {
  const block = { type: "bar", categories: [1, 2, 3, 4], series: [{ values: [5, "1.2亿", null, 7] }] }
  const { categories, series } = chartRules.parse(JSON.stringify(block))!
  expect(categories.map((_, index) => chartValueText(series[0]!, index, "元"))).toEqual([
    "5元",
    "1.2亿",
    "—",
    "7元"
  ])
})

it("shortens a category's name, and leaves out those without room", () => {
  expect(["第一季度销售额合计", "第一季度"].map((label) => fitChartLabel(label, 33, 11))).toEqual([
    "第一季度…",
    "第一季度"
  ])
  expect(chartLabelIndexes(12, 20, 30)).toEqual([0, 2, 4, 6, 8, 11])
  expect(chartLabelIndexes(10, 30, 30)).toEqual([0, 2, 4, 6, 9])
  expect(chartLabelIndexes(2, 5, 30)).toEqual([0])
})

const geometry = (
  type: ChartBlock["type"],
  categories: ReadonlyArray<string>,
  ...values: ReadonlyArray<ReadonlyArray<number | null>>
) =>
  computeChartGeometry({
    type,
    categories,
    series: values.map((each, index) => ({ name: `${index}`, values: each })),
    width: 300,
    height: 196,
    fontSize: 11
  })

it("stands bars on their axis", () => {
  const { bars, categoryX, plot, ticks, xLabels } = geometry("bar", ["一月", "二月", "三月"], [10, 20, 30])
  expect(plot).toEqual({ left: 21, right: 298, top: 10, bottom: 175 })
  expect(ticks.map(({ label, y }) => [label, y])).toEqual([
    ["0", 175],
    ["10", 120],
    ["20", 65],
    ["30", 10]
  ])
  expect(categoryX).toEqual([67.17, 159.5, 251.83])
  expect(bars.map(({ height, width, x, y }) => [x, y, width, height])).toEqual([
    [29.31, 120, 75.71, 55],
    [121.64, 65, 75.71, 110],
    [213.98, 10, 75.71, 165]
  ])
  expect(xLabels.every(({ anchor }) => anchor === "middle")).toBe(true)
})

it("hangs negative bars below zero, side by side, and draws none for a missing value", () => {
  const { bars, baselineY } = geometry("bar", ["一月", "二月"], [-20, 30], [5, null])
  expect(baselineY).toBe(120)
  expect(bars.map(({ height, width, x, y }) => [x, y, width, height])).toEqual([
    [40.15, 120, 54.35, 55],
    [175.15, 37.5, 54.35, 82.5],
    [96.5, 106.25, 54.35, 13.75]
  ])
})

it("breaks a line where a value is missing, and leaves zero out where the values lie close together", () => {
  const { lines, ticks, xLabels } = geometry("line", ["甲", "乙", "丙", "丁"], [100, 120, null, 130])
  expect(lines[0]?.path).toBe("M 28 175 L 116.67 65 M 294 10")
  expect(lines[0]?.points).toHaveLength(3)
  expect(ticks[0]?.label).toBe("100")
  expect(xLabels.map(({ anchor }) => anchor)).toEqual(["start", "middle", "middle", "end"])
})

it("finds the category under a finger", () => {
  const chart = geometry("line", ["甲", "乙"], [1, 2])
  const [first, second] = chart.categoryX
  expect(nearestChartCategory(chart, (first! + second!) / 2)).toBe(0)
  expect(nearestChartCategory(chart, 1000)).toBe(1)
})

it.each([
  ["金额", "万元", "年份", "金额（万元） · 年份"],
  [null, "万元", null, "万元"],
  [null, null, null, null]
])("names its axes: %s, %s, %s", (yLabel, unit, xLabel, expected) => {
  expect(chartSubtitle({ yLabel, unit, xLabel } as ChartBlock)).toBe(expected)
})
