import { REGION_PARAMS, type RegionParams } from "../../rules/regionalParameters"
import type { FieldHints, FieldOption, FormSectionSpec } from "../../scene"
import { REGION_OPTIONS, regionalFigureHints } from "../regionalFigures"
import { DISABILITY_LEVEL_OPTIONS } from "../workInjuryScene"
import { warnOfFiguresYear, warnOfStandard } from "./trafficFigures"
import { STANDARDS, type TrafficForm } from "./trafficForm"

const TRAFFIC_OUTCOME_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "injury", label: "受伤 / 伤残" },
  { value: "death", label: "死亡" }
]

const TRAFFIC_STANDARD_OPTIONS: ReadonlyArray<FieldOption> = Object.entries(STANDARDS).map(
  ([value, { label }]) => ({ value, label })
)

export const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "trafficOutcome", label: "事故后果", kind: "select", options: TRAFFIC_OUTCOME_OPTIONS },
      { key: "trafficAge", label: "受害人年龄", kind: "integer", required: true, unit: "岁" },
      { key: "trafficLevel", label: "伤残等级", kind: "select", options: DISABILITY_LEVEL_OPTIONS },
      { key: "trafficDisabilityCoefficient", label: "伤残系数", kind: "decimal", required: true, unit: "%" }
    ]
  },
  {
    title: "地区与标准",
    fields: [
      { key: "trafficRegion", label: "地区", kind: "select", options: REGION_OPTIONS },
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

export const visibleFields = (form: TrafficForm): ReadonlyArray<string> =>
  form.trafficOutcome === "injury" ? FIELD_KEYS : FIELD_KEYS.filter((key) => !INJURY_ONLY.has(key))

const warningHint = (key: string, text: string | null): FieldHints =>
  text === null ? {} : { [key]: { text, tone: "warning" } }

export const fieldHints = (form: TrafficForm): FieldHints => {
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
