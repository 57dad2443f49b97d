import type { CalendarDate } from "../../theme/time/calendarDate"
import { requirePositiveCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import { decimalText, divide, type ExactFraction, exactly, multiply, product } from "./exactFraction"
import type { LprRate } from "./formerLpr"
import { roundCents } from "./rounding"

interface LprRow extends LprRate {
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

export const requireDays = (days: number, message: string): void => {
  if (!Number.isInteger(days) || days < 0) throw new CalculatorInputError(message)
}

/** A fraction of one as a percentage, with every decimal that counts, so that a step can be checked by hand. */
export const percentText = (rate: ExactFraction): string => decimalText(multiply(rate, exactly(100)))

/** Like `percentText`, but with at least two decimals, as the loan prime rate is published: 3.10. */
export const publishedPercentText = (rate: ExactFraction): string => {
  const [whole, decimals = ""] = percentText(rate).split(".")
  return `${whole}.${decimals.padEnd(2, "0")}`
}

export const simpleInterest = (input: {
  readonly principalCents: number
  /** A fraction of one. */
  readonly annualRate: ExactFraction
  readonly days: number
  /** How many days count as a year. */
  readonly basis: 365 | 360
}): { readonly cents: number; readonly formula: string } => {
  requirePositiveCents(input.principalCents, "本金")
  requireDays(input.days, "计息天数无效")
  const interestOfDays = multiply(product(input.principalCents, input.days), input.annualRate)
  return {
    cents: roundCents(divide(interestOfDays, exactly(input.basis))),
    formula: `本金 × ${percentText(input.annualRate)}% × ${input.days} 天 ÷ ${input.basis}`
  }
}

export const penaltyByDailyRate = (input: {
  readonly baseCents: number
  readonly dailyRatePerTenThousand: number
  readonly days: number
}): { readonly cents: number; readonly formula: string; readonly legalBasis: string } => {
  requirePositiveCents(input.baseCents, "计算基数")
  requireDays(input.days, "天数无效")
  return {
    cents: roundCents(product(input.baseCents, input.dailyRatePerTenThousand, 0.0001, input.days)),
    formula: `计算基数 × 每日万分之 ${input.dailyRatePerTenThousand} × ${input.days} 天`,
    legalBasis: "按当事人约定计算；违约金是否调整由法院依法审查"
  }
}

/** An annual rate agreed as a multiple of the loan prime rate, which is the built-in one unless another is given. */
export const lprMultiple = (
  multiple: number,
  term: "oneYear" | "overFiveYear",
  row: LprRate = LPR_TABLE[0]
): { readonly annualRate: ExactFraction; readonly formula: string; readonly effectiveFrom: CalendarDate } => {
  if (!Number.isFinite(multiple) || multiple <= 0) throw new CalculatorInputError("LPR 倍数必须大于零")
  const termLabel = term === "oneYear" ? "1 年期" : "5 年期以上"
  return {
    annualRate: product(row[term], multiple),
    formula: `${termLabel} LPR ${publishedPercentText(exactly(row[term]))}% × ${multiple} 倍`,
    effectiveFrom: row.effectiveFrom
  }
}
