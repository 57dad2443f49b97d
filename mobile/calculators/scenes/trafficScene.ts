import { calculateScene } from "../calculateScene"
import { formatCnyCents, optionalInputCents, paidPer, parseCnyToCents } from "../cents"
import {
  calculateTrafficAccident,
  type DependentsCap,
  type TrafficAccidentInput
} from "../rules/trafficAccident"
import type { CalculationOutcome, CalculatorSceneDefinition } from "../scene"
import { optionalNumber, requiredNumber } from "../sceneInput"
import { withWarnings } from "../warnings"
import {
  describeParameters,
  followsStandard,
  ruleOfTowns,
  warnOfFiguresYear,
  warnOfStandard
} from "./traffic/trafficFigures"
import {
  changeField,
  chooseTrafficStandard,
  DEFAULT_TRAFFIC_FORM,
  dependents,
  type TrafficForm
} from "./traffic/trafficForm"
import { fieldHints, SECTIONS, visibleFields } from "./traffic/trafficLayout"

/** The first field that cannot be read ends the calculation, so this order decides which error the user sees. */
const readForm = (form: TrafficForm): TrafficAccidentInput => ({
  outcome: form.trafficOutcome,
  victimAge: requiredNumber(form.trafficAge, "受害人年龄", "岁", true),
  ...(form.trafficOutcome === "injury" && {
    disabilityLevel: form.trafficLevel,
    disabilityCoefficientPercent: optionalNumber(form.trafficDisabilityCoefficient, "伤残系数", "%")
  }),
  annualDisposableIncomeCents: parseCnyToCents(paidPer("年", form.trafficIncome)),
  annualConsumptionCents: optionalInputCents(paidPer("年", form.trafficConsumption)),
  medicalCents: optionalInputCents(form.trafficMedical),
  lostWorkDays: optionalNumber(form.trafficLostDays, "误工天数", "天", true),
  dailyIncomeCents: optionalInputCents(paidPer("日", form.trafficDailyIncome)),
  nursingDays: optionalNumber(form.trafficNursingDays, "护理天数", "天", true),
  dailyNursingCents: optionalInputCents(paidPer("日", form.trafficDailyNursing)),
  transportationCents: optionalInputCents(form.trafficTransportation),
  hospitalDays: optionalNumber(form.trafficHospitalDays, "住院天数", "天", true),
  dailyFoodCents: optionalInputCents(paidPer("日", form.trafficDailyFood)),
  nutritionDays: optionalNumber(form.trafficNutritionDays, "营养天数", "天", true),
  dailyNutritionCents: optionalInputCents(paidPer("日", form.trafficDailyNutrition)),
  mentalDistressCents: optionalInputCents(form.trafficMental),
  dependents: form.trafficDependents.map((dependent) => ({
    name: dependent.name,
    age: requiredNumber(dependent.age, "被扶养人年龄", "岁", true),
    supporterCount: requiredNumber(dependent.supporterCount, "扶养人数", "人", true)
  }))
})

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
  return `按城镇口径，赔偿合计${most} ${sum}：${ruleOfTowns()}`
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
  lists: [dependents]
}
