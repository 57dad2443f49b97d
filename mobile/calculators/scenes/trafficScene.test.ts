import { beforeEach, describe, expect, it, vi } from "vitest"
import {
  chooseTrafficRegion,
  chooseTrafficStandard,
  DEFAULT_TRAFFIC_FORM,
  dependents,
  editTrafficConsumption,
  editTrafficIncome,
  type TrafficForm
} from "./traffic/trafficForm"
import { trafficScene } from "./trafficScene"

// On this day the built-in figures are still those of last year.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31) })
  return () => vi.useRealTimers()
})

const INJURY: TrafficForm = {
  ...DEFAULT_TRAFFIC_FORM,
  trafficAge: "35",
  trafficDisabilityCoefficient: "10"
}
const DEATH: TrafficForm = { ...INJURY, trafficOutcome: "death", trafficDisabilityCoefficient: "" }

const resultOf = (form: TrafficForm) => {
  const outcome = trafficScene.calculate(form)
  if (!outcome.ok) throw new Error(outcome.error)
  return outcome.result
}

const versionOf = (form: TrafficForm): string => resultOf(form).parameterVersion

const figures = (form: TrafficForm) => [
  form.trafficIncome,
  form.trafficIncomeAuto,
  form.trafficConsumption,
  form.trafficConsumptionAuto
]

const withDependent = (form: TrafficForm, name: string, age: string, supporterCount: string): TrafficForm => {
  const added = dependents.add(form)
  return dependents.update(added, added.trafficDependents.length, { name, age, supporterCount })
}

it.each<[string, TrafficForm, string, string, ReadonlyArray<string>]>([
  [
    "an injury",
    INJURY,
    "¥178,180.00",
    "伤残10级/35岁",
    ["残疾赔偿金：上年度居民人均可支配收入 × 20 年 × 10% = ¥178,180.00"]
  ],
  [
    "a death with days of lost work and a child",
    withDependent({ ...DEATH, trafficLostDays: "30", trafficDailyIncome: "300" }, "小明", "10", "2"),
    "¥1,993,468.00",
    "死亡/35岁",
    [
      "死亡赔偿金：上年度居民人均可支配收入 × 20 年 = ¥1,781,800.00",
      "误工费：30 天 × 每日标准 = ¥9,000.00",
      "被扶养人生活费（小明）：上年度居民人均消费支出 × 8 年 ÷ 2 人 × 100% = ¥202,668.00"
    ]
  ]
])("%s", (_, form, primary, summary, steps) => {
  expect(resultOf(form)).toMatchObject({ primary, summary, steps })
})

it("counts every field for what it is", () => {
  const filledIn: TrafficForm = {
    ...INJURY,
    trafficAge: "61",
    trafficLevel: 1,
    trafficDisabilityCoefficient: "20",
    trafficIncome: "50000",
    trafficConsumption: "30000",
    trafficMedical: "1001",
    trafficTransportation: "202",
    trafficMental: "3003",
    trafficLostDays: "4",
    trafficDailyIncome: "150",
    trafficNursingDays: "5",
    trafficDailyNursing: "160",
    trafficHospitalDays: "6",
    trafficDailyFood: "70",
    trafficNutritionDays: "7",
    trafficDailyNutrition: "30"
  }
  expect(resultOf(withDependent(filledIn, "", "10", "2"))).toMatchObject({
    primary: "¥220,236.00",
    summary: "伤残1级/61岁",
    steps: [
      "残疾赔偿金：上年度居民人均可支配收入 × 19 年 × 20% = ¥190,000.00",
      "医疗费：按用户填写金额 = ¥1,001.00",
      "交通费：按用户填写金额 = ¥202.00",
      "精神损害抚慰金：按用户填写金额 = ¥3,003.00",
      "误工费：4 天 × 每日标准 = ¥600.00",
      "护理费：5 天 × 每日标准 = ¥800.00",
      "住院伙食补助费：6 天 × 每日标准 = ¥420.00",
      "营养费：7 天 × 每日标准 = ¥210.00",
      "被扶养人生活费：上年度居民人均消费支出 × 8 年 ÷ 2 人 × 20% = ¥24,000.00"
    ]
  })
})

describe("warnings", () => {
  const family = withDependent(withDependent(DEATH, "", "8", "1"), "", "8", "1")
  const towns = "2022-05-01 起发生的损害，一律按城镇居民的数据计算"
  const articles = "（人身损害赔偿司法解释第十二条、第十五条、第十七条、第二十四条）"
  const funeral = "未含丧葬费：上年度职工月平均工资的六个月总额（人身损害赔偿司法解释第十四条）"
  const elsewhere = editTrafficIncome(chooseTrafficRegion(INJURY, "manual"), "1")

  it.each<[string, TrafficForm, string, ReadonlyArray<string> | undefined]>([
    ["none with the figures of towns", chooseTrafficStandard(INJURY, "urban"), "¥192,584.00", undefined],
    [
      "what these would come to",
      INJURY,
      "¥178,180.00",
      [`按城镇口径，赔偿合计 ¥192,584.00：${towns}${articles}`]
    ],
    ["that they are to be found", elsewhere, "¥2.00", [`${towns}，请填写城镇居民的数据${articles}`]],
    [
      // 1,781,800 + 2 × 10 × 50,667, where only 10 × 50,667 may be claimed. In towns 1,925,840 + 10 × 54,122.
      "dependants who together exceed a year's consumption",
      family,
      "¥2,795,140.00",
      [
        "赔偿合计最多 ¥2,288,470.00，其中被扶养人生活费 ¥506,670.00：被扶养人有数人的，年赔偿总额累计不超过上年度人均消费支出额（人身损害赔偿司法解释第十七条）",
        `按城镇口径，赔偿合计最多 ¥2,467,060.00：${towns}${articles}`,
        funeral
      ]
    ]
  ])("%s", (_, form, primary, warnings) => {
    const result = resultOf(form)
    expect([result.primary, result.warning?.split("\n")]).toEqual([primary, warnings])
  })

  it("figures that are no longer last year's, unless they were typed", () => {
    const warned = (form: TrafficForm) => [
      resultOf(form).warning?.includes("第二十二条") ?? false,
      "trafficFiguresYear" in trafficScene.fieldHints(form)
    ]
    const urban = chooseTrafficStandard(INJURY, "urban")
    expect(warned(urban)).toEqual([false, false])
    vi.setSystemTime(new Date(2027, 0, 1))
    expect(warned(urban)).toEqual([true, true])
    expect(warned(editTrafficIncome(urban, "99000"))).toEqual([false, false])
  })

  it("stand under the standard, too", () => {
    const hint = (form: TrafficForm) => trafficScene.fieldHints(form)["trafficStandard"]?.text
    expect(hint(INJURY)).toBe(towns + articles)
    expect(hint(elsewhere)).toContain("请填写城镇居民的数据")
    expect(hint(chooseTrafficStandard(INJURY, "urban"))).toBeUndefined()
  })
})

describe("the region's figures", () => {
  const typedOver = editTrafficIncome(DEFAULT_TRAFFIC_FORM, "1")

  it.each<[string, TrafficForm, ReadonlyArray<string | boolean>]>([
    ["stand there from the start", DEFAULT_TRAFFIC_FORM, ["89090", true, "50667", true]],
    ["give way to what is typed", typedOver, ["1", false, "50667", true]],
    [
      "follow the standard, also over typed ones",
      chooseTrafficStandard(typedOver, "urban"),
      ["96292", true, "54122", true]
    ],
    ["differ in the countryside", chooseTrafficStandard(typedOver, "rural"), ["42012", true, "28081", true]],
    [
      "come back with the same region",
      chooseTrafficRegion(typedOver, "beijing"),
      ["89090", true, "50667", true]
    ],
    [
      "are the user's to fill in elsewhere",
      chooseTrafficRegion(DEFAULT_TRAFFIC_FORM, "manual"),
      ["", false, "", false]
    ],
    [
      "are left alone elsewhere by the standard",
      chooseTrafficStandard(editTrafficIncome(chooseTrafficRegion(typedOver, "manual"), "2"), "rural"),
      ["2", false, "", false]
    ]
  ])("%s", (_, form, expected) => {
    expect(figures(form)).toEqual(expected)
  })

  it("are explained under their fields", () => {
    const urban = editTrafficIncome(chooseTrafficStandard(INJURY, "urban"), "1")
    expect(trafficScene.fieldHints(urban)).toMatchObject({
      trafficIncome: { text: "已手动覆盖", tone: "info" },
      trafficConsumption: { text: "北京 2025 年 · 城镇口径 · 统计公报 · 核实 2026-08-31", tone: "info" }
    })
    const elsewhere = editTrafficIncome(chooseTrafficRegion(INJURY, "manual"), "1")
    const hints = trafficScene.fieldHints(elsewhere)
    expect(hints).not.toHaveProperty("trafficIncome")
    expect(hints["trafficConsumption"]?.tone).toBe("warning")
  })

  it("are named in the parameter version as far as they count", () => {
    const rules = "年限规则核对日期 2026-08-30；地区动态参数以本次参数来源与版本为准，其他费用由用户填写"
    const source = "《北京市2025年国民经济和社会发展统计公报》 · 核实于 2026-08-31"
    expect(versionOf(INJURY)).toBe(
      `${rules}；北京 2025 年 · 全市口径；自动带入：居民人均可支配收入；${source}`
    )
    expect(versionOf(withDependent(INJURY, "", "8", "1"))).toBe(
      `${rules}；北京 2025 年 · 全市口径；自动带入：居民人均可支配收入、居民人均消费支出；${source}`
    )
    expect(versionOf(editTrafficIncome(withDependent(INJURY, "", "8", "1"), "1"))).toContain(
      "；自动带入：居民人均消费支出；"
    )
    expect(versionOf(editTrafficConsumption(editTrafficIncome(INJURY, "1"), "1"))).toBe(
      `${rules}；本次选择 全市口径；地区参数由用户填写`
    )
  })
})

it.each<[string, TrafficForm]>([
  ["受害人年龄格式不正确", { ...INJURY, trafficAge: "35.5" }],
  ["请填写 1 至 100 之间的整数伤残系数", { ...INJURY, trafficDisabilityCoefficient: "12.5" }],
  ["金额格式不正确", chooseTrafficRegion(INJURY, "manual")],
  ["误工费天数与每日标准需同时填写", { ...INJURY, trafficDailyIncome: "300" }],
  ["请填写被扶养人年龄", dependents.add(INJURY)],
  ["上年度居民人均消费支出必须是正整数分", withDependent(editTrafficConsumption(INJURY, ""), "", "8", "1")]
])("refuses: %s", (error, form) => {
  expect(trafficScene.calculate(form)).toEqual({ ok: false, error })
})

it.each([
  ["trafficIncome", "年"],
  ["trafficConsumption", "年"],
  ["trafficDailyIncome", "日"],
  ["trafficDailyNursing", "日"],
  ["trafficDailyFood", "日"],
  ["trafficDailyNutrition", "日"]
])("a month's amount in %s is not taken for that of a %s", (field, period) => {
  const error = `“8000元/月”不是每${period}的金额`
  expect(trafficScene.calculate({ ...INJURY, [field]: "8000元/月" })).toEqual({ ok: false, error })
})

it("asks for the disability only after an injury", () => {
  const disability = ["trafficLevel", "trafficDisabilityCoefficient"]
  expect(trafficScene.visibleFields(INJURY)).toEqual(expect.arrayContaining(disability))
  expect(trafficScene.visibleFields(DEATH)).toEqual(
    trafficScene.visibleFields(INJURY).filter((key) => !disability.includes(key))
  )
})
