import { expect, it } from "vitest"
import { calculateWorkInjury, type WorkInjuryInput } from "./workInjury"

const LEVEL_10: WorkInjuryInput = {
  disabilityLevel: 10,
  monthlyWageCents: 1_000_000,
  regionalAverageMonthlyWageCents: 1_211_600,
  employmentEnded: false
}

it.each([
  ["below 60% of the average", 726_959, 1_211_600, 726_960],
  ["in between", 726_961, 1_211_600, 726_961],
  ["above three times the average", 3_634_801, 1_211_600, 3_634_800],
  ["a floor of half a cent", 1, 1_212_575, 727_545],
  ["a floor just below half a cent", 1, 1_212_574, 727_544]
])("the wage basis, %s", (_, monthlyWageCents, regionalAverageMonthlyWageCents, expected) => {
  const { wageBasisCents } = calculateWorkInjury({
    ...LEVEL_10,
    monthlyWageCents,
    regionalAverageMonthlyWageCents
  })
  expect(wageBasisCents).toBe(expected)
})

it("pays the leave from the own wage, the disability from the basis", () => {
  const { items } = calculateWorkInjury({ ...LEVEL_10, monthlyWageCents: 500_000, paidLeaveMonths: 1.5 })
  expect(items.map((item) => item.cents)).toEqual([5_088_720, 750_000])
})

const ENDED = { employmentEnded: true, medicalSubsidyMonths: 2, disabilityAllowancePercent: 75 }

it.each<[string, number, ReadonlyArray<[string, number | null]>, number, number | null]>([
  ["level 4 has the allowance, outside the total", 4, [["伤残津贴（每月）", 750_000]], 21_000_000, 750_000],
  [
    "level 5 has the subsidies, of which one is still unknown",
    5,
    [
      ["一次性工伤医疗补助金", 2_423_200],
      ["一次性伤残就业补助金", null]
    ],
    18_000_000 + 2_423_200,
    null
  ]
])("%s", (_, disabilityLevel, furtherItems, lumpSumTotalCents, monthlyAllowanceCents) => {
  const benefits = calculateWorkInjury({ ...LEVEL_10, ...ENDED, disabilityLevel })
  expect(benefits).toMatchObject({ lumpSumTotalCents, monthlyAllowanceCents })
  expect(benefits.items.slice(2).map(({ label, cents }) => [label, cents])).toEqual(furtherItems)
})

it.each<[string, Partial<WorkInjuryInput>]>([
  ["伤残等级无效", { disabilityLevel: 11 }],
  ["本人工资必须是正整数分", { monthlyWageCents: 0 }],
  ["统筹地区月平均工资超出支持范围", { regionalAverageMonthlyWageCents: Number.MAX_SAFE_INTEGER }],
  ["停工留薪期月数不能为负数", { paidLeaveMonths: -1 }],
  ["伤残津贴比例必须在 0 至 100 之间", { disabilityLevel: 4, disabilityAllowancePercent: 100.5 }],
  ["就业补助金月数不能为负数", { employmentEnded: true, employmentSubsidyMonths: -1 }],
  ["计算结果超出支持范围", { paidLeaveMonths: 1e12 }]
])("refuses: %s", (message, input) => {
  expect(() => calculateWorkInjury({ ...LEVEL_10, ...input })).toThrow(message)
})
