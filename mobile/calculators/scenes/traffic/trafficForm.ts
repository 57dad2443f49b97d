import { centsInput } from "../../cents"
import { DEFAULT_REGION_PARAMS, REGION_PARAMS, type ResidentsFigure } from "../../rules/regionalParameters"
import type { TrafficAccidentInput } from "../../rules/trafficAccident"
import type { FieldValue } from "../../scene"
import { sceneList } from "../../sceneList"

type DependentRow = {
  readonly id: number
  readonly name: string
  readonly age: string
  readonly supporterCount: string
}

type TrafficStandard = "unified" | "urban" | "rural"

/** An `…Auto` flag is true while its figure is the one from the region's data, and not typed by the user. */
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

/** What each standard is called, and which of a region's figures it reads. */
export const STANDARDS: {
  readonly [standard in TrafficStandard]: { readonly label: string; readonly column: keyof ResidentsFigure }
} = {
  unified: { label: "全市口径", column: "overall" },
  urban: { label: "城镇口径", column: "urban" },
  rural: { label: "农村口径", column: "rural" }
}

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

export const changeField = (form: TrafficForm, key: string, value: FieldValue): TrafficForm => {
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

export const dependents = sceneList<TrafficForm>(
  {
    key: "trafficDependents",
    itemLabel: "被扶养人",
    addLabel: "添加被扶养人",
    fields: [
      { key: "name", label: "姓名", kind: "text", placeholder: "未填" },
      { key: "age", label: "年龄", kind: "integer" },
      { key: "supporterCount", label: "扶养人数", kind: "integer" }
    ]
  },
  { name: "", age: "", supporterCount: "1" }
)
