import { describe, expect, it } from "vitest"
import type { FieldOption } from "../scene"
import {
  chooseInjuryLevel,
  chooseInjuryRegion,
  DEFAULT_WORK_INJURY_FORM,
  DISABILITY_LEVEL_OPTIONS,
  editInjuryAverageWage,
  editInjuryMedicalMonths,
  type WorkInjuryForm,
  workInjuryScene
} from "./workInjuryScene"

const LEVEL_10: WorkInjuryForm = { ...DEFAULT_WORK_INJURY_FORM, injuryWage: "10000" }
const LEVEL_1 = chooseInjuryLevel(LEVEL_10, 1)
const LEVEL_5_ENDED: WorkInjuryForm = {
  ...chooseInjuryLevel(LEVEL_10, 5),
  injuryPaidLeaveMonths: "2",
  injuryEmploymentEnded: true
}

const resultOf = (form: WorkInjuryForm) => {
  const outcome = workInjuryScene.calculate(form)
  if (!outcome.ok) throw new Error(outcome.error)
  return outcome.result
}

const versionOf = (form: WorkInjuryForm): string => resultOf(form).parameterVersion

const subsidyMonths = (form: WorkInjuryForm) => [form.injuryMedicalMonths, form.injuryEmploymentMonths]

const BASIS = "计发工资基数 ¥10,000.00（按统筹地区月平均工资 60% 保底、300% 封顶）"

it.each<[string, WorkInjuryForm, string, ReadonlyArray<string>, string?]>([
  [
    "a light injury with paid leave",
    { ...LEVEL_10, injuryPaidLeaveMonths: "3" },
    "¥100,000.00",
    [
      BASIS,
      "一次性伤残补助金：7 个月 × 工资基数 = ¥70,000.00",
      "停工留薪期工资：3 个月 × 本人工资 = ¥30,000.00"
    ]
  ],
  [
    "an allowance still to be looked up",
    LEVEL_1,
    "¥270,000.00；每月伤残津贴待填",
    [
      BASIS,
      "一次性伤残补助金：27 个月 × 工资基数 = ¥270,000.00",
      "停工留薪期工资：0 个月 × 本人工资 = ¥0.00",
      "伤残津贴（每月）：待填（请按现行条例填写对应比例）"
    ]
  ],
  [
    "an allowance of a percentage",
    { ...LEVEL_1, injuryAllowancePercent: "90" },
    "¥270,000.00；每月伤残津贴 ¥9,000.00",
    [
      BASIS,
      "一次性伤残补助金：27 个月 × 工资基数 = ¥270,000.00",
      "停工留薪期工资：0 个月 × 本人工资 = ¥0.00",
      "伤残津贴（每月）：工资基数 × 90% = ¥9,000.00"
    ]
  ],
  [
    "subsidies at the end of the employment",
    LEVEL_5_ENDED,
    "¥636,176.00",
    [
      BASIS,
      "一次性伤残补助金：18 个月 × 工资基数 = ¥180,000.00",
      "停工留薪期工资：2 个月 × 本人工资 = ¥20,000.00",
      "一次性工伤医疗补助金：18 个月 × 统筹地区月平均工资 = ¥218,088.00",
      "一次性伤残就业补助金：18 个月 × 统筹地区月平均工资 = ¥218,088.00"
    ]
  ],
  [
    "figures of one's own",
    {
      ...LEVEL_5_ENDED,
      injuryAverageWage: "12000",
      injuryMedicalMonths: "5",
      injuryEmploymentMonths: "7.5"
    },
    "¥350,000.00",
    [
      BASIS,
      "一次性伤残补助金：18 个月 × 工资基数 = ¥180,000.00",
      "停工留薪期工资：2 个月 × 本人工资 = ¥20,000.00",
      "一次性工伤医疗补助金：5 个月 × 统筹地区月平均工资 = ¥60,000.00",
      "一次性伤残就业补助金：7.5 个月 × 统筹地区月平均工资 = ¥90,000.00"
    ]
  ],
  [
    "subsidies of a region without figures",
    editInjuryAverageWage(chooseInjuryRegion(LEVEL_5_ENDED, "manual"), "12116"),
    "¥200,000.00",
    [
      BASIS,
      "一次性伤残补助金：18 个月 × 工资基数 = ¥180,000.00",
      "停工留薪期工资：2 个月 × 本人工资 = ¥20,000.00",
      "一次性工伤医疗补助金：待填（各省标准不同，请填写）",
      "一次性伤残就业补助金：待填（各省标准不同，请填写）"
    ],
    "未含一次性工伤医疗补助金、一次性伤残就业补助金：月数待填"
  ]
])("%s", (_, form, primary, steps, warning) => {
  expect(resultOf(form)).toMatchObject({
    primary,
    summary: `工伤${form.injuryLevel}级/本人工资10000`,
    steps,
    ...(warning !== undefined && { warning })
  })
})

it("pays by the level what the ordinance and Beijing's notice give", () => {
  const ofLevel = (option: FieldOption) => {
    const form = chooseInjuryLevel({ ...LEVEL_10, injuryEmploymentEnded: true }, Number(option.value))
    return [option.label, /补助金：(\d+) 个月/.exec(resultOf(form).steps[1]!)?.[1], ...subsidyMonths(form)]
  }
  expect(DISABILITY_LEVEL_OPTIONS.map(ofLevel)).toEqual([
    ["1 级", "27", "", ""],
    ["2 级", "25", "", ""],
    ["3 级", "23", "", ""],
    ["4 级", "21", "", ""],
    ["5 级", "18", "18", "18"],
    ["6 级", "16", "15", "15"],
    ["7 级", "13", "12", "12"],
    ["8 级", "11", "9", "9"],
    ["9 级", "9", "6", "6"],
    ["10 级", "7", "3", "3"]
  ])
})

describe("the region's months", () => {
  const typedOver = editInjuryMedicalMonths(LEVEL_10, "20")

  it.each<[string, WorkInjuryForm, ReadonlyArray<string>]>([
    ["stand there from the start", DEFAULT_WORK_INJURY_FORM, ["3", "3"]],
    ["are none for a severe injury", chooseInjuryLevel(LEVEL_10, 3), ["", ""]],
    ["return with a lighter level", chooseInjuryLevel(chooseInjuryLevel(LEVEL_10, 3), 6), ["15", "15"]],
    ["leave what was typed", chooseInjuryLevel(typedOver, 6), ["20", "15"]],
    [
      "leave what was typed for the other subsidy",
      chooseInjuryLevel(workInjuryScene.changeField!(LEVEL_10, "injuryEmploymentMonths", "20"), 6),
      ["15", "20"]
    ],
    [
      "come back with the same region",
      chooseInjuryRegion(chooseInjuryLevel(typedOver, 6), "beijing"),
      ["15", "15"]
    ],
    [
      "stay away elsewhere, whatever the level",
      chooseInjuryLevel(chooseInjuryRegion(LEVEL_10, "manual"), 6),
      ["", ""]
    ]
  ])("%s", (_, form, expected) => {
    expect(subsidyMonths(form)).toEqual(expected)
  })
})

it("names the sources of the figures that nobody typed over", () => {
  const rules = "法规规则核对日期 2026-08-30；地区动态参数以本次参数来源与版本为准"
  const wage =
    "统筹地区月平均工资：北京人社局历年全口径平均工资页、2025-07 最低工资调整通告 · 数据版本 2026-08"
  const months =
    "《关于北京市工伤保险基金支出项目标准及相关问题的通知》京人社工发〔2011〕384 号第五条、第七条 · 核实于 2026-08-31"
  expect(versionOf(LEVEL_10)).toBe(`${rules}；北京市 2026-08；自动带入：${wage}`)
  expect(versionOf(LEVEL_5_ENDED)).toBe(
    `${rules}；北京市 2026-08；自动带入：${wage}；工伤医疗补助金月数、伤残就业补助金月数：${months}`
  )
  expect(versionOf(editInjuryMedicalMonths(editInjuryAverageWage(LEVEL_5_ENDED, "12000"), "1"))).toBe(
    `${rules}；北京市 2026-08；自动带入：伤残就业补助金月数：${months}`
  )
  expect(versionOf(editInjuryAverageWage(LEVEL_10, "12000"))).toBe(`${rules}；地区参数由用户填写`)
})

it.each<[string, WorkInjuryForm, ReadonlyArray<string>, ReadonlyArray<string>]>([
  [
    "level 4",
    { ...chooseInjuryLevel(LEVEL_10, 4), injuryEmploymentEnded: true },
    ["injuryAllowancePercent", "injuryEmploymentEnded"],
    ["injuryAverageWage", "injuryAllowancePercent"]
  ],
  [
    "level 5 while employed",
    chooseInjuryLevel(LEVEL_10, 5),
    ["injuryEmploymentEnded"],
    ["injuryAverageWage"]
  ],
  [
    "level 5 afterwards",
    LEVEL_5_ENDED,
    ["injuryEmploymentEnded", "injuryMedicalMonths", "injuryEmploymentMonths"],
    ["injuryAverageWage", "injuryMedicalMonths", "injuryEmploymentMonths"]
  ]
])("shows and explains what applies at %s", (_, form, benefitFields, hinted) => {
  expect(workInjuryScene.visibleFields(form).slice(5)).toEqual(benefitFields)
  expect(Object.keys(workInjuryScene.fieldHints(form))).toEqual(hinted)
})

it.each([
  ["12", undefined],
  ["13", "warning"],
  ["18个月", "warning"]
])("%s months of paid leave have a hint of tone %s", (injuryPaidLeaveMonths, tone) => {
  const hints = workInjuryScene.fieldHints({ ...LEVEL_10, injuryPaidLeaveMonths })
  expect(hints["injuryPaidLeaveMonths"]?.tone).toBe(tone)
})

it.each<[string, WorkInjuryForm]>([
  ["金额格式不正确", DEFAULT_WORK_INJURY_FORM],
  ["“年20万”不是每月的金额", { ...LEVEL_10, injuryWage: "年20万" }],
  ["“145392元/年”不是每月的金额", { ...LEVEL_10, injuryAverageWage: "145392元/年" }],
  ["停工留薪期月数格式不正确", { ...LEVEL_10, injuryPaidLeaveMonths: "." }],
  ["医疗补助金月数格式不正确", { ...LEVEL_5_ENDED, injuryMedicalMonths: "." }],
  ["伤残津贴比例必须在 0 至 100 之间", { ...LEVEL_1, injuryAllowancePercent: "120" }]
])("refuses: %s", (error, form) => {
  expect(workInjuryScene.calculate(form)).toEqual({ ok: false, error })
})

it.each<[string, WorkInjuryForm]>([
  ["an allowance of a severe injury", { ...LEVEL_10, injuryAllowancePercent: "." }],
  ["subsidies while employed", { ...LEVEL_10, injuryMedicalMonths: ".", injuryEmploymentMonths: "." }],
  ["subsidies of a severe injury", { ...LEVEL_1, injuryEmploymentEnded: true, injuryMedicalMonths: "." }]
])("does not complain of a field that does not show: %s", (_, form) => {
  expect(workInjuryScene.calculate(form)).toMatchObject({ ok: true })
})
