import { expect, it } from "vitest"
import { halve, propertyCaseFee } from "../rules/courtFees"
import { courtFeeScene, DEFAULT_COURT_FORM } from "./courtFeeScene"

// Claims at and just above the bounds of the tiers, in yuan.
it.each([
  [1, 50, 1],
  [10_000, 50, 1],
  // A fifth of a yuan into the second tier is half a cent, which goes up; a cent less goes down.
  [10_000.2, 50.01, 2],
  [10_000.19, 50, 2],
  [100_000, 2300, 2],
  [200_000, 4300, 3],
  [500_000, 8800, 4],
  [1_000_000, 13_800, 5],
  [2_000_000, 22_800, 6],
  [5_000_000, 46_800, 7],
  [10_000_000, 81_800, 8],
  [20_000_000, 141_800, 9],
  [30_000_000, 191_800, 10]
])("a claim of ¥%d costs ¥%d in %d steps", (claim, fee, steps) => {
  const breakdown = propertyCaseFee(Math.round(claim * 100))
  expect(breakdown.totalCents).toBe(Math.round(fee * 100))
  expect(breakdown.steps).toHaveLength(steps)
})

it("halves a fee with half a cent going up", () => {
  expect([5001, 1, 0].map(halve)).toEqual([2501, 1, 0])
})

it("explains a halved property fee", () => {
  const form = { ...DEFAULT_COURT_FORM, claimAmount: " 150,000 ", courtReduction: "simple" } as const
  expect(courtFeeScene.calculate(form)).toEqual({
    ok: true,
    result: {
      primary: "¥1,650.00",
      summary: "财产案件/标的额150,000",
      steps: [
        "不超过 ¥10,000：每件 ¥50.00",
        "¥10,000 至 ¥100,000：¥90,000.00 × 2.5% = ¥2,250.00",
        "¥100,000 至 ¥200,000：¥50,000.00 × 2% = ¥1,000.00",
        "简易程序减半：¥3,300.00 ÷ 2 = ¥1,650.00"
      ],
      legalBasis: ["《诉讼费用交纳办法》第十三条、第十五条、第十六条"],
      parameterVersion: "国家统一交纳标准 · 核对日期 2026-08-30"
    }
  })
})

it("writes every tier's rate as a plain percentage", () => {
  const outcome = courtFeeScene.calculate({ ...DEFAULT_COURT_FORM, claimAmount: "30000000" })
  const rates = outcome.ok ? outcome.result.steps.map((step) => / × (.+)%/.exec(step)?.[1]) : []
  expect(rates).toEqual([undefined, "2.5", "2", "1.5", "1", "0.9", "0.8", "0.7", "0.6", "0.5"])
})

it("takes a flat fee for a labour case, whatever claim was typed before", () => {
  const form = { courtKind: "labor", claimAmount: "abc", courtReduction: "settled" } as const
  expect(courtFeeScene.calculate(form)).toMatchObject({
    result: {
      primary: "¥5.00",
      summary: "劳动争议案件",
      steps: ["劳动争议案件：每件 ¥10.00", "调解或撤诉减半：¥10.00 ÷ 2 = ¥5.00"]
    }
  })
})

it.each([
  ["", "金额格式不正确"],
  ["0", "金额超出支持范围"]
])("a claim of %j fails in the user's words", (claimAmount, error) => {
  expect(courtFeeScene.calculate({ ...DEFAULT_COURT_FORM, claimAmount })).toEqual({ ok: false, error })
})
