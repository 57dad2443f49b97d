import { requirePositiveCents } from "../cents"
import type { CalendarDate } from "../../theme/pickers/calendarDate"
import { CalculatorInputError } from "../sceneInput"
import { type ExactFraction, fraction } from "./exactFraction"
import { certain, divideHalfUp, toCents } from "./rounding"

interface LprRow {
  readonly effectiveFrom: CalendarDate
  /** Annual rates as fractions of one. */
  readonly oneYear: number
  readonly overFiveYear: number
  readonly source: string
  readonly note: string
}

/** The loan prime rate. The first row is the one that calculations use. */
export const LPR_TABLE: readonly [LprRow, ...ReadonlyArray<LprRow>] = [
  {
    effectiveFrom: "2025-05-20",
    oneYear: 0.03,
    overFiveYear: 0.035,
    source: "中国人民银行授权全国银行间同业拆借中心公布",
    note: "这是已内置的最近一期，不代表当前最新值，使用前请核对。"
  }
]

/** Takes a rate for exactly what was typed, so that an amount is rounded once and at the end. */
const exactRate = (rate: number, label: string): ExactFraction => {
  if (!Number.isFinite(rate) || rate < 0) throw new CalculatorInputError(`${label}无效`)
  const match = /^(\d+)(?:\.(\d+))?(?:e([+-]\d+))?$/.exec(String(certain(rate)))
  if (match === null) throw new CalculatorInputError(`${label}格式不受支持`)
  const [, whole = "", decimals = "", exponent = "0"] = match
  const digits = BigInt(whole + decimals)
  const places = decimals.length - Number(exponent)
  return places < 0 ? fraction(digits * 10n ** BigInt(-places)) : fraction(digits, 10n ** BigInt(places))
}

const requireDays = (days: number, message: string): bigint => {
  if (!Number.isInteger(days) || days < 0) throw new CalculatorInputError(message)
  return BigInt(days)
}

/** A fraction of one as a percentage with at most four decimals. */
export const percentText = (rate: number): string => String(Number((rate * 100).toFixed(4)))

export const simpleInterest = (input: {
  readonly principalCents: number
  readonly annualRate: number
  readonly days: number
  /** Days of the year. */
  readonly basis: 365 | 360
}): { readonly cents: number; readonly formula: string } => {
  requirePositiveCents(input.principalCents, "本金")
  const days = requireDays(input.days, "计息天数无效")
  const rate = exactRate(input.annualRate, "年利率")
  return {
    cents: toCents(
      divideHalfUp(
        BigInt(input.principalCents) * rate.numerator * days,
        rate.denominator * BigInt(input.basis)
      )
    ),
    formula: `本金 × ${percentText(input.annualRate)}% × ${input.days} 天 ÷ ${input.basis}`
  }
}

export const penaltyByDailyRate = (input: {
  readonly baseCents: number
  readonly dailyRatePerTenThousand: number
  readonly days: number
}): { readonly cents: number; readonly formula: string; readonly legalBasis: string } => {
  requirePositiveCents(input.baseCents, "计算基数")
  const days = requireDays(input.days, "天数无效")
  const rate = exactRate(input.dailyRatePerTenThousand, "日万分比")
  return {
    cents: toCents(divideHalfUp(BigInt(input.baseCents) * rate.numerator * days, rate.denominator * 10_000n)),
    formula: `计算基数 × 每日万分之 ${input.dailyRatePerTenThousand} × ${input.days} 天`,
    legalBasis: "按当事人约定计算；违约金是否调整由法院依法审查"
  }
}

/** An annual rate agreed as a multiple of the loan prime rate. */
export const lprMultiple = (
  multiple: number,
  term: "oneYear" | "overFiveYear"
): { readonly annualRate: number; readonly formula: string; readonly effectiveFrom: CalendarDate } => {
  if (!Number.isFinite(multiple) || multiple <= 0) throw new CalculatorInputError("LPR 倍数必须大于零")
  const [row] = LPR_TABLE
  const termLabel = term === "oneYear" ? "1 年期" : "5 年期以上"
  return {
    annualRate: row[term] * multiple,
    formula: `${termLabel} LPR ${(row[term] * 100).toFixed(2)}% × ${multiple} 倍`,
    effectiveFrom: row.effectiveFrom
  }
}
