import { describe, expect, it } from "vitest"
import {
  calculateTrafficAccident,
  compensationYearsForAge,
  dependentYearsForAge,
  type TrafficAccidentInput,
  type TrafficDependentInput
} from "./trafficAccident"

it.each([
  [0, 20, 18],
  [17, 20, 1],
  [18, 20, 20],
  [59, 20, 20],
  [60, 20, 20],
  [61, 19, 19],
  [74, 6, 6],
  [75, 5, 5],
  [76, 5, 5],
  [150, 5, 5]
])("at %i: %i years for a victim, %i for a dependant", (age, victim, dependent) => {
  expect([compensationYearsForAge(age), dependentYearsForAge(age)]).toEqual([victim, dependent])
})

const DEATH: TrafficAccidentInput = {
  outcome: "death",
  victimAge: 35,
  annualDisposableIncomeCents: 8_909_000,
  annualConsumptionCents: 5_066_700
}

const INJURY: TrafficAccidentInput = {
  ...DEATH,
  outcome: "injury",
  disabilityLevel: 10,
  disabilityCoefficientPercent: 10
}

// 15750 × 19 × 57% is 170572.5; in double precision it falls just short of the half.
it("rounds half a cent up, from the exact quotient", () => {
  const { items } = calculateTrafficAccident({
    ...INJURY,
    victimAge: 61,
    disabilityCoefficientPercent: 57,
    annualDisposableIncomeCents: 15_750
  })
  expect(items[0]?.cents).toBe(170_573)
})

it("lists the items in one order, and those alone that apply", () => {
  const { items, totalCents } = calculateTrafficAccident({
    ...DEATH,
    dependents: [{ name: " ", age: 10, supporterCount: 2 }],
    nutritionDays: 1,
    dailyNutritionCents: 5,
    hospitalDays: 0,
    lostWorkDays: 30,
    dailyIncomeCents: 30_000,
    mentalDistressCents: 3,
    transportationCents: 0,
    medicalCents: 1
  })
  expect(items.map(({ label, cents }) => [label, cents])).toEqual([
    ["死亡赔偿金", 178_180_000],
    ["医疗费", 1],
    ["精神损害抚慰金", 3],
    ["误工费", 900_000],
    ["营养费", 5],
    ["被扶养人生活费", 20_266_800]
  ])
  expect(totalCents).toBe(178_180_000 + 1 + 3 + 900_000 + 5 + 20_266_800)
})

const child = (age: number, supporterCount: number): TrafficDependentInput => ({
  name: "",
  age,
  supporterCount
})

describe("several dependants", () => {
  // A year's consumption is 100 yuan here, so that the yearly shares can be read off.
  it.each<
    [string, Partial<TrafficAccidentInput>, ReadonlyArray<TrafficDependentInput>, number, number | null]
  >([
    ["exactly one year's consumption is no excess", {}, [child(8, 2), child(8, 2)], 100_000, null],
    [
      "thirds that each round up are none either",
      {},
      [child(17, 3), child(17, 3), child(17, 3)],
      9_999,
      null
    ],
    // Two years of 50 + 50 + 50, then eight of 50.
    ["only the years in excess are cut", {}, [child(8, 2), child(16, 2), child(16, 2)], 70_000, 60_000],
    // For 10 years 100 + 50, for 8 more 50.
    ["an only supporter's child fills the year", {}, [child(8, 1), child(0, 2)], 190_000, 140_000],
    [
      "a child is supported for longer than an old victim had",
      { victimAge: 80 },
      [child(8, 1)],
      100_000,
      null
    ],
    ["a low coefficient keeps them below", INJURY, [child(8, 1), child(8, 1)], 20_000, null]
  ])("%s", (_, input, dependents, claimed, capped) => {
    const victimCents = calculateTrafficAccident({ ...DEATH, ...input }).totalCents
    const result = calculateTrafficAccident({
      ...DEATH,
      ...input,
      annualConsumptionCents: 10_000,
      dependents
    })
    expect(result.totalCents).toBe(victimCents + claimed)
    expect(result.dependentsCap).toEqual(
      capped === null ? null : { dependentsCents: capped, totalCents: victimCents + capped }
    )
  })
})

it.each<[string, Partial<TrafficAccidentInput>]>([
  ["受害人年龄无效", { victimAge: 151 }],
  ["上年度居民人均可支配收入必须是正整数分", { annualDisposableIncomeCents: 0 }],
  ["请选择伤残等级", { disabilityLevel: 11 }],
  ["请填写 1 至 100 之间的整数伤残系数", { disabilityCoefficientPercent: 12.5 }],
  ["请填写 1 至 100 之间的整数伤残系数", { disabilityCoefficientPercent: undefined }],
  ["请填写 1 至 100 之间的整数伤残系数", { disabilityCoefficientPercent: 101 }],
  ["医疗费必须是非负整数分", { medicalCents: -1 }],
  ["误工费天数与每日标准需同时填写", { lostWorkDays: 3 }],
  ["护理费天数与每日标准需同时填写", { nursingDays: 0, dailyNursingCents: 100 }],
  ["营养费天数无效", { nutritionDays: 1.5, dailyNutritionCents: 100 }],
  [
    "上年度居民人均消费支出必须是正整数分",
    { annualConsumptionCents: undefined, dependents: [{ name: "", age: 200, supporterCount: 0 }] }
  ],
  ["被扶养人年龄无效", { dependents: [{ name: "", age: 200, supporterCount: 0 }] }],
  ["扶养人数必须是正整数", { dependents: [{ name: "", age: 20, supporterCount: 0 }] }],
  ["计算结果超出支持范围", { lostWorkDays: 10_000_000, dailyIncomeCents: 9_000_000_000_000 }]
])("refuses: %s", (message, input) => {
  expect(() => calculateTrafficAccident({ ...INJURY, ...input })).toThrow(message)
})
