import { type BlockRules, bold, escapeInline, fromJson } from "../blockRules"
import { items, number, oneOf, record, text, words } from "../fields"
import { RICH_BLOCK_MAX_ITEMS, RICH_CHART_MAX_SERIES } from "../limits"

export interface ChartSeries {
  readonly name: string
  /** One value for each category. */
  readonly values: ReadonlyArray<number | null>
  /** What the agent wrote in place of a number, such as "1.2亿". It can be read, but not drawn. */
  readonly undrawn?: ReadonlyArray<string | null>
}

export interface ChartBlock {
  readonly kind: "chart"
  readonly type: "line" | "bar"
  readonly title: string | null
  readonly xLabel: string | null
  readonly yLabel: string | null
  readonly unit: string | null
  readonly categories: ReadonlyArray<string>
  readonly series: ReadonlyArray<ChartSeries>
  readonly note: string | null
}

const LONGEST_UNIT = 20

const valuesOf = (given: ReadonlyArray<unknown>, count: number): Omit<ChartSeries, "name"> => {
  const wanted = Array.from({ length: count }, (_, index) => given[index])
  const values = wanted.map(number)
  const undrawn = wanted.map((value, index) => (values[index] === null ? words(value) || null : null))
  return { values, ...(undrawn.some((said) => said !== null) && { undrawn }) }
}

/** A category without a name stays, as values belong to categories by their position. */
const categoriesOf = (value: unknown): ReadonlyArray<string> =>
  (Array.isArray(value) ? value : []).slice(0, RICH_BLOCK_MAX_ITEMS).map((category) => words(category) || "—")

export const chart: BlockRules<ChartBlock> = {
  parse: fromJson((body) => {
    const type = oneOf(["line", "bar"], body.type)
    const x = record(body.x)
    const y = record(body.y)
    const categories = categoriesOf(Array.isArray(body.categories) ? body.categories : x?.categories)
    const series = items(
      body.series,
      ["name"],
      ({ name, values }) =>
        Array.isArray(values)
          ? { name: words(name) || "数值", ...valuesOf(values, categories.length) }
          : null,
      RICH_CHART_MAX_SERIES
    )
    if (type === null || series === null || categories.length < 2) return null
    if (series.flatMap(({ values }) => values.filter((value) => value !== null)).length < 2) return null
    return {
      kind: "chart",
      type,
      title: words(body.title) || null,
      xLabel: text(body.xLabel ?? x?.label),
      yLabel: text(body.yLabel ?? y?.label),
      unit: text(body.unit ?? y?.unit, LONGEST_UNIT),
      categories,
      series,
      note: text(body.note)
    }
  }),
  flatText: ({ categories, note, series, title, unit }) => {
    const valuesAt = (category: number) =>
      series.flatMap(({ name, undrawn, values }) => {
        const value = values[category] ?? null
        const said = value === null ? escapeInline(undrawn?.[category] ?? "") : `${value}${unit ?? ""}`
        return said === "" ? [] : [`${series.length === 1 ? "" : `${escapeInline(name)} `}${said}`]
      })
    return [
      bold(title ?? "图表"),
      ...categories.flatMap((category, index) => {
        const values = valuesAt(index)
        return values.length === 0 ? [] : [`- ${escapeInline(category)}：${values.join("；")}`]
      }),
      ...(note === null ? [] : ["", escapeInline(note)]),
      "",
      "（图表可在电脑上查看图形）"
    ].join("\n")
  }
}
