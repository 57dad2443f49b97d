import { formatCnyCents } from "../cents"
import {
  decimal,
  decimalText,
  divide,
  type ExactFraction,
  exactly,
  fraction,
  multiply
} from "./exactFraction"
import { requireDays } from "./interest"
import { roundCents } from "./rounding"

// Interest and penalty of amounts and percentages as they are written, such as "100000.5" and "3.85".

interface WrittenResult {
  readonly result: string
  readonly formula: string
}

const HUNDRED = fraction(100n)

const yuanText = (yuan: ExactFraction): string =>
  formatCnyCents(roundCents(multiply(yuan, HUNDRED))).replaceAll(",", "")

export const calculateSimpleInterest = (input: {
  readonly principal: string
  /** In percent. */
  readonly annualRate: string
  readonly days: number
  /** How many days count as a year. */
  readonly basis: number
}): WrittenResult => {
  const { basis, days } = input
  const principal = decimal(input.principal, "本金")
  const rate = decimal(input.annualRate, "年利率")
  requireDays(days, "计息天数无效")
  const ofYears = divide(exactly(days), multiply(HUNDRED, exactly(basis)))
  const result = yuanText(multiply(multiply(principal, rate), ofYears))
  return {
    result,
    formula: `${yuanText(principal)} × ${decimalText(rate)}% × ${days} ÷ ${basis} = ${result}`
  }
}

export const calculatePenalty = (input: {
  readonly amount: string
  /** In percent. */
  readonly dailyRate: string
  readonly days: number
}): WrittenResult => {
  const { days } = input
  const amount = decimal(input.amount, "计算基数")
  const rate = decimal(input.dailyRate, "日比例")
  requireDays(days, "天数无效")
  const result = yuanText(divide(multiply(multiply(amount, rate), exactly(days)), HUNDRED))
  return { result, formula: `${yuanText(amount)} × ${decimalText(rate)}%/日 × ${days} 天 = ${result}` }
}
