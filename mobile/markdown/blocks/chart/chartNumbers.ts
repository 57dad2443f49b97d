import type { ChartSeries } from "../kinds/chart"

/** At most two decimals, without trailing zeros. Below one, four significant figures: a daily rate of 0.0005 is not 0. */
export const formatChartNumber = (value: number): string =>
  String(Number(Math.abs(value) < 1 ? value.toPrecision(4) : value.toFixed(2)))

const TICKS = 5
const MULTIPLIERS = [1, 2, 2.5, 5, 10]

/** Rates a number of ticks, the lower the better. An axis has room for five or four; any other number is a last resort. */
const poorness = (ticks: number) => Math.abs(ticks - TICKS) + (ticks === 4 || ticks === 5 ? 0 : 10)

/** The ticks if the values are too large, or too close together, to compute any. */
const ANY_TICKS = [0, 1, 2, 3, 4]

/** Round numbers for an axis, from `lowest` or below it to `highest` or above it. */
export const niceTicks = (lowest: number, highest: number): ReadonlyArray<number> => {
  const pad = lowest === highest ? Math.abs(lowest) / 10 : 0
  const from = lowest - pad
  const to = lowest === 0 && highest === 0 ? 1 : highest + pad
  const decade = Math.floor(Math.log10((to - from) / (TICKS - 1)))
  const axes = [decade - 1, decade, decade + 1].flatMap((power) =>
    MULTIPLIERS.map((multiplier) => {
      const step = multiplier * 10 ** power
      const start = Math.floor(from / step) * step
      return { step, start, count: Math.round((Math.ceil(to / step) * step - start) / step) + 1 }
    })
  )
  const best = axes.reduce((chosen, axis) => (poorness(axis.count) < poorness(chosen.count) ? axis : chosen))
  if (!Number.isFinite(best.count)) return ANY_TICKS
  const decimals = Math.min(Math.max(Math.ceil(-Math.log10(best.step)) + 2, 0), 8)
  return Array.from({ length: best.count }, (_, index) =>
    Number((best.start + index * best.step).toFixed(decimals))
  )
}

export const chartValueText = (
  { undrawn, values }: ChartSeries,
  category: number,
  unit: string | null
): string => {
  const value = values[category] ?? null
  return value === null ? (undrawn?.[category] ?? "—") : formatChartNumber(value) + (unit ?? "")
}
