import { expect, it } from "vitest"
import { exactly, product } from "../rules/exactFraction"
import { penaltyByDailyRate, simpleInterest } from "../rules/interest"
import { DEFAULT_INTEREST_FORM, type InterestForm, interestScene } from "./interestScene"

const loan: InterestForm = {
  ...DEFAULT_INTEREST_FORM,
  interestBase: "100000",
  interestStart: "2026-01-01",
  interestEnd: "2026-12-31"
}
const penalty: InterestForm = { ...DEFAULT_INTEREST_FORM, interestKind: "penalty", interestBase: "50000" }

it("explains interest at the loan prime rate, and which issue of it", () => {
  expect(interestScene.calculate(loan)).toMatchObject({
    result: {
      primary: "¥2,991.78",
      summary: "单利/本金100000/364天",
      steps: ["1 年期 LPR 3.00% × 1 倍 = 3.00%", "¥100,000.00 × 3% × 364 天 ÷ 365 = ¥2,991.78"],
      parameterVersion:
        "中国人民银行授权全国银行间同业拆借中心公布 · 期次 2025-05-20 · 这是已内置的最近一期，不代表当前最新值，使用前请核对。"
    }
  })
})

it.each<[string, InterestForm, string, string]>([
  ["a year of 360 days", { ...loan, interestBasis: 360 }, "¥3,033.33", "1 年期 LPR 3.00% × 1 倍 = 3.00%"],
  [
    "a multiple of the long rate",
    { ...loan, rateMode: "overFiveYear", lprMultiplier: "1.3" },
    "¥4,537.53",
    "5 年期以上 LPR 3.50% × 1.3 倍 = 4.55%"
  ],
  [
    "a rate of one's own",
    { ...loan, rateMode: "custom", customAnnualRate: "3.85" },
    "¥3,839.45",
    "手填年利率 3.85%"
  ],
  [
    "a multiple whose rate has three decimals",
    { ...loan, rateMode: "overFiveYear", lprMultiplier: "1.93" },
    "¥6,736.49",
    "5 年期以上 LPR 3.50% × 1.93 倍 = 6.755%"
  ],
  ["a rate left blank", { ...loan, rateMode: "custom" }, "¥0.00", "手填年利率 0%"],
  ["no day between", { ...loan, interestEnd: "2026-01-01" }, "¥0.00", "1 年期 LPR 3.00% × 1 倍 = 3.00%"],
  ["a penalty", { ...penalty, penaltyDays: "30" }, "¥750.00", "¥50,000.00 × 每日万分之 5 × 30 天 = ¥750.00"],
  ["a penalty without days", penalty, "¥0.00", "¥50,000.00 × 每日万分之 5 × 0 天 = ¥0.00"]
])("%s", (_, form, primary, step) => {
  const outcome = interestScene.calculate(form)
  expect(outcome).toMatchObject({ result: { primary } })
  expect(outcome.ok && outcome.result.steps[0]).toBe(step)
})

it.each<[Partial<InterestForm>, string | undefined]>([
  [
    { interestStart: "2024-03-01", interestEnd: "2025-03-01", lprMultiplier: "4" },
    "按 2024-03-01 的 LPR 3.45% 计算为 ¥13,800.00：民间借贷的利率上限是合同成立时一年期 LPR 的四倍（民间借贷司法解释第二十五条）"
  ],
  [
    { interestStart: "2020-08-19" },
    "2020-08-20 前成立的借贷合同另有规定，请核对利率（民间借贷司法解释第三十一条）"
  ],
  [
    { lprMultiplier: "4" },
    "合同在 2025-05-20 前成立的，上限是成立时一年期 LPR 的四倍，请手填年利率（民间借贷司法解释第二十五条）；在 2020-08-20 前成立的另有规定（第三十一条）"
  ],
  [{ interestStart: "2025-05-20" }, undefined],
  [{ interestStart: "2024-03-01", rateMode: "custom", customAnnualRate: "12" }, undefined]
])("%j at a rate that may not have been in force", (more, warning) => {
  const outcome = interestScene.calculate({ ...loan, ...more })
  expect(outcome.ok && outcome.result.warning).toBe(warning)
})

it("sums a penalty up by its base and its days", () => {
  expect(interestScene.calculate({ ...penalty, penaltyDays: "30" })).toMatchObject({
    result: { summary: "违约金/基数50000/30天" }
  })
})

it.each<[InterestForm, string]>([
  [{ ...loan, interestBase: "" }, "金额格式不正确"],
  [{ ...loan, interestEnd: "" }, "请选择有效的计息起止日期"],
  [{ ...loan, interestEnd: "2025-12-31" }, "请选择有效的计息起止日期"],
  [{ ...loan, lprMultiplier: "" }, "LPR 倍数必须大于零"],
  [{ ...loan, interestBase: "90000000000", lprMultiplier: "1e9" }, "计算结果超出支持范围"],
  [{ ...penalty, penaltyDays: "1.5" }, "天数格式不正确"]
])("case %# says what is wrong", (form, error) => {
  expect(interestScene.calculate(form)).toEqual({ ok: false, error })
})

it("rounds once, with half a cent going up", () => {
  expect(penaltyByDailyRate({ baseCents: 100, dailyRatePerTenThousand: 50, days: 1 })).toMatchObject({
    cents: 1,
    formula: "计算基数 × 每日万分之 50 × 1 天"
  })
  expect(penaltyByDailyRate({ baseCents: 100, dailyRatePerTenThousand: 49.9, days: 1 }).cents).toBe(0)
  // 0.35 % a year are exactly 87.5 cents here. In floating point it would be a trace less, and be rounded down.
  const short = { principalCents: 100_000, annualRate: product(0.35, 0.01), days: 90, basis: 360 } as const
  expect(simpleInterest(short).cents).toBe(88)
  // Exactly 0.0000001 as a rate prints with an exponent.
  const tiny = {
    principalCents: 9_000_000_000_000,
    annualRate: exactly(1e-7),
    days: 365,
    basis: 365
  } as const
  expect(simpleInterest(tiny).cents).toBe(900_000)
  expect(simpleInterest({ ...tiny, annualRate: exactly(0.0385), days: 30, basis: 360 }).formula).toBe(
    "本金 × 3.85% × 30 天 ÷ 360"
  )
})

it.each<[InterestForm, string | undefined]>([
  [loan, "本次计息 364 天"],
  [{ ...loan, interestEnd: "" }, "选择起止日期后自动计算天数"],
  [penalty, undefined]
])("case %# says how many days count, as soon as both dates stand", (form, text) => {
  expect(interestScene.fieldHints(form)["interestDays"]?.text).toBe(text)
})

it("names the rate beside its choice, unless it is the user's own", () => {
  const hint = (more: Partial<InterestForm>) =>
    interestScene.fieldHints({ ...loan, ...more })["rateMode"]?.text
  expect(hint({ rateMode: "overFiveYear" })).toBe("按 2025-05-20 公布的 3.5% 计算，使用前请核对")
  expect([hint({ rateMode: "custom" }), hint({ interestKind: "penalty" })]).toEqual([undefined, undefined])
})
