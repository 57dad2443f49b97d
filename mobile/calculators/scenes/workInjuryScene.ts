import { calculateScene } from "../calculateScene"
import { centsInput, formatCnyCents, paidPer, parseCnyToCents } from "../cents"
import {
  areLatestWages,
  DEFAULT_REGION_PARAMS,
  REGION_PARAMS,
  type RegionParams
} from "../rules/regionalParameters"
import {
  calculateWorkInjury,
  DISABILITY_LEVELS,
  hasMonthlyAllowance,
  type WorkInjuryResult
} from "../rules/workInjury"
import type {
  CalculationOutcome,
  CalculatorSceneDefinition,
  FieldHints,
  FieldOption,
  FieldValue,
  FormSectionSpec
} from "../scene"
import { nonNegativeNumber, optionalNumber, writtenNumber } from "../sceneInput"
import { withWarnings } from "../warnings"
import { REGION_OPTIONS, regionalFigureHints } from "./regionalFigures"

/** An `…Auto` flag is true while its figure is the one from the region's data, and not typed by the user. */
export type WorkInjuryForm = {
  readonly injuryLevel: number
  readonly injuryRegion: string
  readonly injuryWage: string
  readonly injuryAverageWage: string
  readonly injuryAverageWageAuto: boolean
  readonly injuryEmploymentEnded: boolean
  readonly injuryPaidLeaveMonths: string
  readonly injuryAllowancePercent: string
  readonly injuryMedicalMonths: string
  readonly injuryMedicalMonthsAuto: boolean
  readonly injuryEmploymentMonths: string
  readonly injuryEmploymentMonthsAuto: boolean
}

export const DISABILITY_LEVEL_OPTIONS: ReadonlyArray<FieldOption> = DISABILITY_LEVELS.map((level) => ({
  value: level,
  label: `${level} 级`
}))

const medicalMonths = (region: RegionParams, level: number): string =>
  String(region.workInjury.medicalSubsidyMonths[level] ?? "")

const employmentMonths = (region: RegionParams, level: number): string =>
  String(region.workInjury.employmentSubsidyMonths[level] ?? "")

/** Fills in the region's figures over whatever was typed, or clears them where there are none. */
export const chooseInjuryRegion = (form: WorkInjuryForm, injuryRegion: string): WorkInjuryForm => {
  const region = REGION_PARAMS[injuryRegion]
  const auto = region !== undefined
  return {
    ...form,
    injuryRegion,
    injuryAverageWage: auto ? centsInput(region.avgMonthlyWageCents) : "",
    injuryAverageWageAuto: auto,
    injuryMedicalMonths: auto ? medicalMonths(region, form.injuryLevel) : "",
    injuryMedicalMonthsAuto: auto,
    injuryEmploymentMonths: auto ? employmentMonths(region, form.injuryLevel) : "",
    injuryEmploymentMonthsAuto: auto
  }
}

/** The months follow the level until the user types over them. */
export const chooseInjuryLevel = (form: WorkInjuryForm, injuryLevel: number): WorkInjuryForm => {
  const region = REGION_PARAMS[form.injuryRegion]
  if (region === undefined) return { ...form, injuryLevel }
  return {
    ...form,
    injuryLevel,
    injuryMedicalMonths: form.injuryMedicalMonthsAuto
      ? medicalMonths(region, injuryLevel)
      : form.injuryMedicalMonths,
    injuryEmploymentMonths: form.injuryEmploymentMonthsAuto
      ? employmentMonths(region, injuryLevel)
      : form.injuryEmploymentMonths
  }
}

export const editInjuryAverageWage = (form: WorkInjuryForm, text: string): WorkInjuryForm => ({
  ...form,
  injuryAverageWage: text,
  injuryAverageWageAuto: false
})

export const editInjuryMedicalMonths = (form: WorkInjuryForm, text: string): WorkInjuryForm => ({
  ...form,
  injuryMedicalMonths: text,
  injuryMedicalMonthsAuto: false
})

const editInjuryEmploymentMonths = (form: WorkInjuryForm, text: string): WorkInjuryForm => ({
  ...form,
  injuryEmploymentMonths: text,
  injuryEmploymentMonthsAuto: false
})

const changeField = (form: WorkInjuryForm, key: string, value: FieldValue): WorkInjuryForm => {
  switch (key) {
    case "injuryRegion":
      return chooseInjuryRegion(form, String(value))
    case "injuryLevel":
      return chooseInjuryLevel(form, Number(value))
    case "injuryAverageWage":
      return editInjuryAverageWage(form, String(value))
    case "injuryMedicalMonths":
      return editInjuryMedicalMonths(form, String(value))
    case "injuryEmploymentMonths":
      return editInjuryEmploymentMonths(form, String(value))
    default:
      return { ...form, [key]: value }
  }
}

export const DEFAULT_WORK_INJURY_FORM: WorkInjuryForm = chooseInjuryRegion(
  {
    injuryLevel: 10,
    injuryRegion: "",
    injuryWage: "",
    injuryAverageWage: "",
    injuryAverageWageAuto: false,
    injuryEmploymentEnded: false,
    injuryPaidLeaveMonths: "",
    injuryAllowancePercent: "",
    injuryMedicalMonths: "",
    injuryMedicalMonthsAuto: false,
    injuryEmploymentMonths: "",
    injuryEmploymentMonthsAuto: false
  },
  DEFAULT_REGION_PARAMS.id
)

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "injuryRegion", label: "地区", kind: "select", options: REGION_OPTIONS },
      { key: "injuryLevel", label: "伤残等级", kind: "select", options: DISABILITY_LEVEL_OPTIONS },
      { key: "injuryWage", label: "本人月工资", kind: "money", required: true },
      { key: "injuryAverageWage", label: "统筹地区月平均工资", kind: "money", required: true },
      { key: "injuryPaidLeaveMonths", label: "停工留薪期", kind: "decimal", unit: "月" }
    ]
  },
  {
    title: "待遇项（视等级显示）",
    fields: [
      { key: "injuryAllowancePercent", label: "伤残津贴比例", kind: "decimal", unit: "%" },
      { key: "injuryEmploymentEnded", label: "劳动关系已解除或终止", kind: "switch" },
      { key: "injuryMedicalMonths", label: "医疗补助金月数", kind: "decimal", unit: "月" },
      { key: "injuryEmploymentMonths", label: "就业补助金月数", kind: "decimal", unit: "月" }
    ]
  }
]

const USUAL_PAID_LEAVE_MONTHS = 12

const hasSubsidies = (form: WorkInjuryForm): boolean =>
  form.injuryEmploymentEnded && !hasMonthlyAllowance(form.injuryLevel)

const visibleFields = (form: WorkInjuryForm): ReadonlyArray<string> => [
  "injuryRegion",
  "injuryLevel",
  "injuryWage",
  "injuryAverageWage",
  "injuryPaidLeaveMonths",
  ...(hasMonthlyAllowance(form.injuryLevel) ? ["injuryAllowancePercent"] : []),
  "injuryEmploymentEnded",
  ...(hasSubsidies(form) ? ["injuryMedicalMonths", "injuryEmploymentMonths"] : [])
]

const fieldHints = (form: WorkInjuryForm): FieldHints => {
  const wage = {
    key: "injuryAverageWage",
    text: form.injuryAverageWage,
    auto: form.injuryAverageWageAuto,
    describeSource: ({ shortLabel }: RegionParams) => `已按${shortLabel}地区参数带入`,
    missing: "该项需填入你所在地区的现行标准"
  }
  const subsidy = {
    describeSource: ({ shortLabel, workInjury }: RegionParams) =>
      `已按${shortLabel}标准带入 · ${workInjury.documentNumber} · 核实 ${workInjury.checkedOn}`,
    missing: "各省标准不同，请填写；未填时结果显示待填"
  }
  const subsidies = [
    {
      ...subsidy,
      key: "injuryMedicalMonths",
      text: form.injuryMedicalMonths,
      auto: form.injuryMedicalMonthsAuto
    },
    {
      ...subsidy,
      key: "injuryEmploymentMonths",
      text: form.injuryEmploymentMonths,
      auto: form.injuryEmploymentMonthsAuto
    }
  ]
  const figures = hasSubsidies(form) ? [wage, ...subsidies] : [wage]
  return {
    ...regionalFigureHints(REGION_PARAMS[form.injuryRegion], figures),
    ...(writtenNumber(form.injuryPaidLeaveMonths) > USUAL_PAID_LEAVE_MONTHS && {
      injuryPaidLeaveMonths: {
        text: "一般不超过 12 个月；经确认可以延长，但延长不超过 12 个月（《工伤保险条例》第三十三条）",
        tone: "warning"
      }
    }),
    ...(hasMonthlyAllowance(form.injuryLevel) &&
      form.injuryAllowancePercent.trim() === "" && {
        injuryAllowancePercent: {
          text: "请核对现行条例后填写对应比例；未填时结果显示待填",
          tone: "warning"
        }
      })
  }
}

/** Where the figures come from that the region's data filled in, and the user has not changed. */
const automaticSources = (form: WorkInjuryForm, region: RegionParams): ReadonlyArray<string> => {
  const subsidies = hasSubsidies(form)
    ? [
        ...(form.injuryMedicalMonthsAuto ? ["工伤医疗补助金月数"] : []),
        ...(form.injuryEmploymentMonthsAuto ? ["伤残就业补助金月数"] : [])
      ]
    : []
  return [
    ...(form.injuryAverageWageAuto
      ? [`统筹地区月平均工资：${region.source} · 数据版本 ${region.dataVersion}`]
      : []),
    ...(subsidies.length > 0
      ? [`${subsidies.join("、")}：${region.workInjury.source} · 核实于 ${region.workInjury.checkedOn}`]
      : [])
  ]
}

const describeParameters = (form: WorkInjuryForm): string => {
  const region = REGION_PARAMS[form.injuryRegion]
  const sources = region === undefined ? [] : automaticSources(form, region)
  return region === undefined || sources.length === 0
    ? "地区参数由用户填写"
    : `${region.label} ${region.dataVersion}；自动带入：${sources.join("；")}`
}

const describeAllowance = (cents: number | null): string =>
  cents === null ? "；每月伤残津贴待填" : `；每月伤残津贴 ${formatCnyCents(cents)}`

/** Names subsidies whose months are still blank. An open monthly allowance is named by the headline itself. */
const warnOfOpenSubsidies = (form: WorkInjuryForm, { items }: WorkInjuryResult): string | null => {
  const open = hasSubsidies(form) ? items.filter(({ cents }) => cents === null) : []
  return open.length === 0 ? null : `未含${open.map(({ label }) => label).join("、")}：月数待填`
}

/** The year that counts is that of the injury or of the end of the employment, which may be long ago. */
const warnOfOldWages = (form: WorkInjuryForm): string | null => {
  const region = REGION_PARAMS[form.injuryRegion]
  return region === undefined || !form.injuryAverageWageAuto || areLatestWages(region)
    ? null
    : `带入的${region.shortLabel}工资数据是 ${region.dataVersion} 的，请核对是否为本案适用的年度`
}

const calculate = (form: WorkInjuryForm): CalculationOutcome =>
  calculateScene(() => {
    // The first field that cannot be read ends the calculation, so this order decides which error the user sees. Hidden
    // fields are not read, because the user could not correct them.
    const subsidyMonths = (text: string, label: string) =>
      hasSubsidies(form) ? optionalNumber(text, label, "月") : undefined
    const benefits = calculateWorkInjury({
      disabilityLevel: form.injuryLevel,
      monthlyWageCents: parseCnyToCents(paidPer("月", form.injuryWage)),
      regionalAverageMonthlyWageCents: parseCnyToCents(paidPer("月", form.injuryAverageWage)),
      employmentEnded: form.injuryEmploymentEnded,
      paidLeaveMonths: nonNegativeNumber(form.injuryPaidLeaveMonths, "停工留薪期月数", "月"),
      disabilityAllowancePercent: hasMonthlyAllowance(form.injuryLevel)
        ? optionalNumber(form.injuryAllowancePercent, "伤残津贴比例", "%")
        : undefined,
      medicalSubsidyMonths: subsidyMonths(form.injuryMedicalMonths, "医疗补助金月数"),
      employmentSubsidyMonths: subsidyMonths(form.injuryEmploymentMonths, "就业补助金月数")
    })
    return {
      primary:
        formatCnyCents(benefits.lumpSumTotalCents) +
        (hasMonthlyAllowance(form.injuryLevel) ? describeAllowance(benefits.monthlyAllowanceCents) : ""),
      summary: `工伤${form.injuryLevel}级/本人工资${form.injuryWage.trim()}`,
      steps: [
        `计发工资基数 ${formatCnyCents(benefits.wageBasisCents)}（按统筹地区月平均工资 60% 保底、300% 封顶）`,
        ...benefits.items.map(
          (item) =>
            `${item.label}：${item.formula}${item.cents === null ? `（${item.reason}）` : ` = ${formatCnyCents(item.cents)}`}`
        )
      ],
      legalBasis: benefits.legalBasis,
      parameterVersion: `${benefits.dataVersion}；${describeParameters(form)}`,
      ...withWarnings(warnOfOpenSubsidies(form, benefits), warnOfOldWages(form))
    }
  })

export const workInjuryScene: CalculatorSceneDefinition<WorkInjuryForm> = {
  defaultForm: DEFAULT_WORK_INJURY_FORM,
  formSections: () => SECTIONS,
  visibleFields,
  fieldHints,
  calculate,
  resultLabel: () => "一次性待遇合计",
  changeField
}
