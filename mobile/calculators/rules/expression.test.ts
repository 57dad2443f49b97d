import { describe, expect, it } from "vitest"
import { calculateExpression, calculatePenalty, calculateSimpleInterest } from "./expression"

describe("calculateExpression", () => {
  it.each([
    ["12000*3+(5000-800)/2", "38100"],
    ["0.1+0.2", "0.3"],
    ["1/3*3", "1"],
    ["10÷4", "2.5"],
    [" 2 \u3000× 3\n", "6"],
    [".5+5.", "5.5"],
    ["200*5%", "10"],
    ["-50%", "-0.5"],
    ["50%%", "0.005"],
    ["2*-3", "-6"],
    ["2--3", "5"],
    ["8-3-2", "3"],
    ["8/4/2", "1"],
    ["2/3", "0.6666666667"],
    ["-2/3", "-0.6666666667"],
    ["0.00000000005", "0.0000000001"],
    ["-0.00000000004", "0"],
    [`${"9".repeat(99)}*${"1".repeat(100)}`, String(BigInt("9".repeat(99)) * BigInt("1".repeat(100)))]
  ])("%s", (text, result) => {
    expect(calculateExpression(text)).toEqual({ result, formula: `${text.trim()} = ${result}` })
  })

  it.each([
    [" \n", "请输入算式"],
    [`1+${"0".repeat(199)}`, "算式过长"],
    ["2+", "请输入完整算式"],
    ["()", "请输入完整算式"],
    ["*3", "请输入完整算式"],
    ["a2", "请输入完整算式"],
    ["(2+3", "缺少右括号"],
    ["2 3", "无法识别「3」"],
    ["2)", "无法识别「)」"],
    ["2^3", "无法识别「^」"],
    ["3%4", "无法识别「4」"],
    ["1.2.3", "无法识别「.」"],
    ["1/(2-2)", "不能除以零"]
  ])("refuses %j", (text, message) => {
    expect(() => calculateExpression(text)).toThrow(message)
  })
})

it("computes interest and penalties on decimal texts", () => {
  const interest = { principal: "100000", annualRate: "3.85", days: 30, basis: 365 }
  expect(calculateSimpleInterest(interest)).toEqual({
    result: "¥316.44",
    formula: "¥100000.00 × 3.85% × 30 ÷ 365 = ¥316.44"
  })
  expect(calculatePenalty({ amount: "1.1", dailyRate: "0.5", days: 1 })).toEqual({
    result: "¥0.01",
    formula: "¥1.10 × 0.5%/日 × 1 天 = ¥0.01"
  })
  expect(() => calculateSimpleInterest({ ...interest, basis: 0 })).toThrow("不能除以零")
  expect(() => calculateSimpleInterest({ ...interest, principal: "-1" })).toThrow("本金格式不正确")
  expect(() => calculatePenalty({ amount: "1", dailyRate: "1", days: 0.5 })).toThrow("天数无效")
})
