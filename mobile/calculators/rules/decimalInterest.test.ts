import { expect, it } from "vitest"
import { calculatePenalty, calculateSimpleInterest } from "./decimalInterest"

const interest = (principal: string, annualRate: string, days: number, basis = 365) =>
  calculateSimpleInterest({ principal, annualRate, days, basis }).formula

const penalty = (amount: string, dailyRate: string, days: number) =>
  calculatePenalty({ amount, dailyRate, days }).formula

it.each([
  [interest("100000", "3.85", 30), "¥100000.00 × 3.85% × 30 ÷ 365 = ¥316.44"],
  [interest("100", "10", 0, 360), "¥100.00 × 10% × 0 ÷ 360 = ¥0.00"],
  // Half a cent, which binary fractions take for less.
  [interest("1.005", "100", 360, 360), "¥1.01 × 100% × 360 ÷ 360 = ¥1.01"],
  [penalty("90000000000", "0.05", 3), "¥90000000000.00 × 0.05%/日 × 3 天 = ¥135000000.00"],
  [penalty(".5", "1", 1), "¥0.50 × 1%/日 × 1 天 = ¥0.01"]
])("%s", (formula, expected) => {
  expect(formula).toBe(expected)
})

it.each([
  ["本金格式不正确", () => interest("1,000", "1", 1)],
  ["年利率格式不正确", () => interest("1", "-1", 1)],
  ["计息天数无效", () => interest("1", "1", 1.5)],
  ["不能除以零", () => interest("1", "1", 1, 0)],
  ["计算基数格式不正确", () => penalty("", "1", 1)],
  ["日比例格式不正确", () => penalty("1", "1%", 1)],
  ["天数无效", () => penalty("1", "1", -1)]
])("refuses: %s", (message, calculate) => {
  expect(calculate).toThrow(message)
})
