import { localDateKey, yearOf } from "../../theme/time/calendarDate"
import { calculateScene } from "../calculateScene"
import { centsInput, formatCnyCents, optionalInputCents, parseCnyToCents } from "../cents"
import { addRow, removeRow, updateRow } from "../listRows"
import {
  DEFAULT_REGION_PARAMS,
  REGION_PARAMS,
  type RegionParams,
  type ResidentsFigure
} from "../rules/regionalParameters"
import {
  calculateTrafficAccident,
  type DependentsCap,
  type TrafficAccidentInput
} from "../rules/trafficAccident"
import type {
  CalculationOutcome,
  CalculatorSceneDefinition,
  FieldHints,
  FieldOption,
  FieldValue,
  FormSectionSpec,
  SceneList
} from "../scene"
import { optionalNumber, requiredNumber } from "../sceneInput"
import { withWarnings } from "../warnings"
import { REGION_OPTIONS, regionalFigureHints } from "./regionalFigures"
import { DISABILITY_LEVEL_OPTIONS } from "./workInjuryScene"

type DependentRow = {
  readonly id: number
  readonly name: string
  readonly age: string
  readonly supporterCount: string
}

type TrafficStandard = "unified" | "urban" | "rural"

/** The flags say whether a figure still stands as the region's data filled it in. */
export type TrafficForm = {
  readonly trafficOutcome: TrafficAccidentInput["outcome"]
  readonly trafficRegion: string
  readonly trafficAge: string
  readonly trafficLevel: number
  readonly trafficDisabilityCoefficient: string
  readonly trafficStandard: TrafficStandard
  readonly trafficIncome: string
  readonly trafficIncomeAuto: boolean
  readonly trafficConsumption: string
  readonly trafficConsumptionAuto: boolean
  readonly trafficMedical: string
  readonly trafficLostDays: string
  readonly trafficDailyIncome: string
  readonly trafficNursingDays: string
  readonly trafficDailyNursing: string
  readonly trafficTransportation: string
  readonly trafficHospitalDays: string
  readonly trafficDailyFood: string
  readonly trafficNutritionDays: string
  readonly trafficDailyNutrition: string
  readonly trafficMental: string
  readonly trafficDependents: ReadonlyArray<DependentRow>
}

const TRAFFIC_OUTCOME_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "injury", label: "受伤 / 伤残" },
  { value: "death", label: "死亡" }
]

/** What each standard is called, and which of a region's figures it reads. */
const STANDARDS: {
  readonly [standard in TrafficStandard]: { readonly label: string; readonly column: keyof ResidentsFigure }
} = {
  unified: { label: "全市口径", column: "overall" },
  urban: { label: "城镇口径", column: "urban" },
  rural: { label: "农村口径", column: "rural" }
}

const TRAFFIC_STANDARD_OPTIONS: ReadonlyArray<FieldOption> = Object.entries(STANDARDS).map(
  ([value, { label }]) => ({ value, label })
)

const TRAFFIC_REGION_OPTIONS = REGION_OPTIONS
const TRAFFIC_LEVEL_OPTIONS = DISABILITY_LEVEL_OPTIONS

/** Fills in the region's figures over whatever was typed; null for a region without any. */
const withRegionalFigures = (form: TrafficForm): TrafficForm | null => {
  const standards = REGION_PARAMS[form.trafficRegion]?.livingStandards
  if (standards === undefined) return null
  const { column } = STANDARDS[form.trafficStandard]
  return {
    ...form,
    trafficIncome: centsInput(standards.disposableIncomeCents[column]),
    trafficIncomeAuto: true,
    trafficConsumption: centsInput(standards.consumptionCents[column]),
    trafficConsumptionAuto: true
  }
}

/** Choosing the same region again brings back the figures that were typed over. */
export const chooseTrafficRegion = (form: TrafficForm, trafficRegion: string): TrafficForm =>
  withRegionalFigures({ ...form, trafficRegion }) ?? {
    ...form,
    trafficRegion,
    trafficIncome: "",
    trafficIncomeAuto: false,
    trafficConsumption: "",
    trafficConsumptionAuto: false
  }

export const chooseTrafficStandard = (form: TrafficForm, trafficStandard: TrafficStandard): TrafficForm => {
  const chosen = { ...form, trafficStandard }
  return withRegionalFigures(chosen) ?? chosen
}

export const editTrafficIncome = (form: TrafficForm, text: string): TrafficForm => ({
  ...form,
  trafficIncome: text,
  trafficIncomeAuto: false
})

export const editTrafficConsumption = (form: TrafficForm, text: string): TrafficForm => ({
  ...form,
  trafficConsumption: text,
  trafficConsumptionAuto: false
})

const changeField = (form: TrafficForm, key: string, value: FieldValue): TrafficForm => {
  switch (key) {
    case "trafficRegion":
      return chooseTrafficRegion(form, String(value))
    case "trafficStandard":
      return chooseTrafficStandard(form, value as TrafficStandard)
    case "trafficIncome":
      return editTrafficIncome(form, String(value))
    case "trafficConsumption":
      return editTrafficConsumption(form, String(value))
    case "trafficLevel":
      return { ...form, trafficLevel: Number(value) }
    default:
      return { ...form, [key]: value }
  }
}

export const DEFAULT_TRAFFIC_FORM: TrafficForm = chooseTrafficRegion(
  {
    trafficOutcome: "injury",
    trafficRegion: "",
    trafficAge: "",
    trafficLevel: 10,
    trafficDisabilityCoefficient: "",
    trafficStandard: "unified",
    trafficIncome: "",
    trafficIncomeAuto: false,
    trafficConsumption: "",
    trafficConsumptionAuto: false,
    trafficMedical: "",
    trafficLostDays: "",
    trafficDailyIncome: "",
    trafficNursingDays: "",
    trafficDailyNursing: "",
    trafficTransportation: "",
    trafficHospitalDays: "",
    trafficDailyFood: "",
    trafficNutritionDays: "",
    trafficDailyNutrition: "",
    trafficMental: "",
    trafficDependents: []
  },
  DEFAULT_REGION_PARAMS.id
)

export const addTrafficDependent = (form: TrafficForm): TrafficForm => ({
  ...form,
  trafficDependents: addRow(form.trafficDependents, { name: "", age: "", supporterCount: "1" })
})

export const updateTrafficDependent = (
  form: TrafficForm,
  id: number,
  patch: Partial<Omit<DependentRow, "id">>
): TrafficForm => ({ ...form, trafficDependents: updateRow(form.trafficDependents, id, patch) })

const removeTrafficDependent = (form: TrafficForm, id: number): TrafficForm => ({
  ...form,
  trafficDependents: removeRow(form.trafficDependents, id)
})

const LISTS: ReadonlyArray<SceneList<TrafficForm>> = [
  {
    spec: {
      key: "trafficDependents",
      itemLabel: "被扶养人",
      addLabel: "添加被扶养人",
      fields: [
        { key: "name", label: "姓名", kind: "text", placeholder: "未填" },
        { key: "age", label: "年龄", kind: "integer" },
        { key: "supporterCount", label: "扶养人数", kind: "integer" }
      ]
    },
    add: addTrafficDependent,
    update: updateTrafficDependent,
    remove: removeTrafficDependent
  }
]

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "trafficOutcome", label: "事故后果", kind: "select", options: TRAFFIC_OUTCOME_OPTIONS },
      { key: "trafficAge", label: "受害人年龄", kind: "integer", required: true, unit: "岁" },
      { key: "trafficLevel", label: "伤残等级", kind: "select", options: TRAFFIC_LEVEL_OPTIONS },
      { key: "trafficDisabilityCoefficient", label: "伤残系数", kind: "decimal", required: true, unit: "%" }
    ]
  },
  {
    title: "地区与标准",
    fields: [
      { key: "trafficRegion", label: "地区", kind: "select", options: TRAFFIC_REGION_OPTIONS },
      { key: "trafficStandard", label: "口径", kind: "select", options: TRAFFIC_STANDARD_OPTIONS },
      {
        key: "trafficIncome",
        label: "人均可支配收入",
        kind: "money",
        required: true,
        sub: "上年度，元/年",
        extraHintKeys: ["trafficFiguresYear"]
      },
      { key: "trafficConsumption", label: "人均消费支出", kind: "money", sub: "上年度，元/年" }
    ]
  },
  {
    title: "被扶养人（可不填）",
    fields: [{ key: "trafficDependents", label: "被扶养人", kind: "list", list: "trafficDependents" }]
  },
  {
    title: "各项费用（可不填）",
    footerHintKey: "trafficExpenses",
    fields: [
      { key: "trafficMedical", label: "医疗费", kind: "money" },
      { key: "trafficTransportation", label: "交通费", kind: "money" },
      { key: "trafficLostDays", label: "误工天数", kind: "integer", unit: "天" },
      { key: "trafficDailyIncome", label: "误工每日收入", kind: "money" },
      { key: "trafficNursingDays", label: "护理天数", kind: "integer", unit: "天" },
      { key: "trafficDailyNursing", label: "护理每日标准", kind: "money" },
      { key: "trafficHospitalDays", label: "住院天数", kind: "integer", unit: "天" },
      { key: "trafficDailyFood", label: "伙食补助每日标准", kind: "money" },
      { key: "trafficNutritionDays", label: "营养天数", kind: "integer", unit: "天" },
      { key: "trafficDailyNutrition", label: "营养费每日标准", kind: "money" },
      { key: "trafficMental", label: "精神损害抚慰金", kind: "money" }
    ]
  }
]

const FIELD_KEYS = SECTIONS.flatMap((section) => section.fields.map((field) => field.key))
const INJURY_ONLY: ReadonlySet<string> = new Set(["trafficLevel", "trafficDisabilityCoefficient"])

const visibleFields = (form: TrafficForm): ReadonlyArray<string> =>
  form.trafficOutcome === "injury" ? FIELD_KEYS : FIELD_KEYS.filter((key) => !INJURY_ONLY.has(key))

/** The region's figures that a form rests on, by name. */
const figuresFilledIn = (form: TrafficForm): ReadonlyArray<string> => [
  ...(form.trafficIncomeAuto ? ["居民人均可支配收入"] : []),
  ...(form.trafficConsumptionAuto && form.trafficDependents.length > 0 ? ["居民人均消费支出"] : [])
]

const TOWNS = "2022-05-01 起发生的损害，一律按城镇居民的数据计算"
const TOWNS_BASIS = "（人身损害赔偿司法解释第十二条、第十五条、第十七条、第二十四条）"

/** Whether choosing another standard would change every figure that counts. */
const followsStandard = (form: TrafficForm): boolean =>
  form.trafficIncomeAuto && (form.trafficConsumptionAuto || form.trafficDependents.length === 0)

const warnOfStandard = (form: TrafficForm): string | null =>
  form.trafficStandard === "urban"
    ? null
    : `${TOWNS}${followsStandard(form) ? "" : "，请填写城镇居民的数据"}${TOWNS_BASIS}`

const warnOfFiguresYear = (form: TrafficForm): string | null => {
  const year = REGION_PARAMS[form.trafficRegion]?.livingStandards.year
  const isLastYear = year === undefined || yearOf(localDateKey(new Date())) <= year + 1
  return isLastYear || figuresFilledIn(form).length === 0
    ? null
    : `${year} 年的数据已不是上年度数据，请按最新公布的数据填写（人身损害赔偿司法解释第二十二条）`
}

const warningHint = (key: string, text: string | null): FieldHints =>
  text === null ? {} : { [key]: { text, tone: "warning" } }

const fieldHints = (form: TrafficForm): FieldHints => {
  const figure = {
    describeSource: ({ shortLabel, livingStandards }: RegionParams) =>
      `${shortLabel} ${livingStandards.year} 年 · ${STANDARDS[form.trafficStandard].label} · 统计公报 · 核实 ${livingStandards.checkedOn}`,
    missing: "填写事故发生地或受诉法院所在地上年度统计数据"
  }
  const hints: FieldHints = {
    ...regionalFigureHints(REGION_PARAMS[form.trafficRegion], [
      { ...figure, key: "trafficIncome", text: form.trafficIncome, auto: form.trafficIncomeAuto },
      {
        ...figure,
        key: "trafficConsumption",
        text: form.trafficConsumption,
        auto: form.trafficConsumptionAuto
      }
    ]),
    ...warningHint("trafficStandard", warnOfStandard(form)),
    ...warningHint("trafficFiguresYear", warnOfFiguresYear(form)),
    trafficExpenses: { text: "各项费用（选填；成对项目需同时填写天数与每日标准）", tone: "info" }
  }
  return form.trafficOutcome === "injury" && form.trafficDisabilityCoefficient.trim() === ""
    ? { ...hints, ...warningHint("trafficDisabilityCoefficient", "伤残系数未内置，请按鉴定等级核对填写") }
    : hints
}

/** The first field that cannot be read ends the calculation, so the order here is the order of complaints. */
const readForm = (form: TrafficForm): TrafficAccidentInput => ({
  outcome: form.trafficOutcome,
  victimAge: requiredNumber(form.trafficAge, "受害人年龄", true),
  ...(form.trafficOutcome === "injury" && {
    disabilityLevel: form.trafficLevel,
    disabilityCoefficientPercent: optionalNumber(form.trafficDisabilityCoefficient, "伤残系数")
  }),
  annualDisposableIncomeCents: parseCnyToCents(form.trafficIncome),
  annualConsumptionCents: optionalInputCents(form.trafficConsumption),
  medicalCents: optionalInputCents(form.trafficMedical),
  lostWorkDays: optionalNumber(form.trafficLostDays, "误工天数", true),
  dailyIncomeCents: optionalInputCents(form.trafficDailyIncome),
  nursingDays: optionalNumber(form.trafficNursingDays, "护理天数", true),
  dailyNursingCents: optionalInputCents(form.trafficDailyNursing),
  transportationCents: optionalInputCents(form.trafficTransportation),
  hospitalDays: optionalNumber(form.trafficHospitalDays, "住院天数", true),
  dailyFoodCents: optionalInputCents(form.trafficDailyFood),
  nutritionDays: optionalNumber(form.trafficNutritionDays, "营养天数", true),
  dailyNutritionCents: optionalInputCents(form.trafficDailyNutrition),
  mentalDistressCents: optionalInputCents(form.trafficMental),
  dependents: form.trafficDependents.map((dependent) => ({
    name: dependent.name,
    age: requiredNumber(dependent.age, "被扶养人年龄", true),
    supporterCount: requiredNumber(dependent.supporterCount, "扶养人数", true)
  }))
})

const describeParameters = (form: TrafficForm): string => {
  const region = REGION_PARAMS[form.trafficRegion]
  const standard = STANDARDS[form.trafficStandard].label
  const filledIn = figuresFilledIn(form)
  if (region === undefined || filledIn.length === 0) return `本次选择 ${standard}；地区参数由用户填写`
  const { year, source, checkedOn } = region.livingStandards
  return `${region.shortLabel} ${year} 年 · ${standard}；自动带入：${filledIn.join("、")}；${source} · 核实于 ${checkedOn}`
}

/** The amount comes first: the bar under the form has room for little more. */
const warnOfCap = ({ dependentsCents, totalCents }: DependentsCap): string =>
  `赔偿合计最多 ${formatCnyCents(totalCents)}，其中被扶养人生活费 ${formatCnyCents(dependentsCents)}：被扶养人有数人的，年赔偿总额累计不超过上年度人均消费支出额（人身损害赔偿司法解释第十七条）`

/** What the same claim comes to with the figures of towns. */
const warnOfOtherSum = (form: TrafficForm): string | null => {
  if (form.trafficStandard === "urban" || !followsStandard(form)) return warnOfStandard(form)
  const { dependentsCap, totalCents } = calculateTrafficAccident(
    readForm(chooseTrafficStandard(form, "urban"))
  )
  const most = dependentsCap === null ? "" : "最多"
  const sum = formatCnyCents(dependentsCap?.totalCents ?? totalCents)
  return `按城镇口径，赔偿合计${most} ${sum}：${TOWNS}${TOWNS_BASIS}`
}

const calculate = (form: TrafficForm): CalculationOutcome =>
  calculateScene(() => {
    const compensation = calculateTrafficAccident(readForm(form))
    const consequence = form.trafficOutcome === "death" ? "死亡" : `伤残${form.trafficLevel}级`
    return {
      primary: formatCnyCents(compensation.totalCents),
      summary: `${consequence}/${form.trafficAge.trim()}岁`,
      steps: compensation.items.map(
        ({ label, formula, cents }) => `${label}：${formula} = ${formatCnyCents(cents)}`
      ),
      legalBasis: compensation.legalBasis,
      parameterVersion: `${compensation.dataVersion}；${describeParameters(form)}`,
      ...withWarnings(
        compensation.dependentsCap && warnOfCap(compensation.dependentsCap),
        warnOfOtherSum(form),
        warnOfFiguresYear(form),
        form.trafficOutcome === "death"
          ? "未含丧葬费：上年度职工月平均工资的六个月总额（人身损害赔偿司法解释第十四条）"
          : null
      )
    }
  })

export const trafficScene: CalculatorSceneDefinition<TrafficForm> = {
  defaultForm: DEFAULT_TRAFFIC_FORM,
  formSections: () => SECTIONS,
  visibleFields,
  fieldHints,
  calculate,
  resultLabel: () => "赔偿合计",
  changeField,
  lists: LISTS
}
