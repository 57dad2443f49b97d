import { localDateKey, yearOf } from "../../../theme/time/calendarDate"
import { REGION_PARAMS } from "../../rules/regionalParameters"
import { STANDARDS, type TrafficForm } from "./trafficForm"

// Which figures a claim rests on, and whether they are the right ones.

/** The region's figures that a form rests on, by name. */
const figuresFilledIn = (form: TrafficForm): ReadonlyArray<string> => [
  ...(form.trafficIncomeAuto ? ["居民人均可支配收入"] : []),
  ...(form.trafficConsumptionAuto && form.trafficDependents.length > 0 ? ["居民人均消费支出"] : [])
]

export const ruleOfTowns = (advice = ""): string =>
  `2022-05-01 起发生的损害，一律按城镇居民的数据计算${advice}（人身损害赔偿司法解释第十二条、第十五条、第十七条、第二十四条）`

/** Whether choosing another standard would change every figure that counts. */
export const followsStandard = (form: TrafficForm): boolean =>
  form.trafficIncomeAuto && (form.trafficConsumptionAuto || form.trafficDependents.length === 0)

export const warnOfStandard = (form: TrafficForm): string | null =>
  form.trafficStandard === "urban" ? null : ruleOfTowns(followsStandard(form) ? "" : "，请填写城镇居民的数据")

export const warnOfFiguresYear = (form: TrafficForm): string | null => {
  const year = REGION_PARAMS[form.trafficRegion]?.livingStandards.year
  const isLastYear = year === undefined || yearOf(localDateKey(new Date())) <= year + 1
  return isLastYear || figuresFilledIn(form).length === 0
    ? null
    : `${year} 年的数据已不是上年度数据，请按最新公布的数据填写（人身损害赔偿司法解释第二十二条）`
}

export const describeParameters = (form: TrafficForm): string => {
  const region = REGION_PARAMS[form.trafficRegion]
  const standard = STANDARDS[form.trafficStandard].label
  const filledIn = figuresFilledIn(form)
  if (region === undefined || filledIn.length === 0) return `本次选择 ${standard}；地区参数由用户填写`
  const { year, source, checkedOn } = region.livingStandards
  return `${region.shortLabel} ${year} 年 · ${standard}；自动带入：${filledIn.join("、")}；${source} · 核实于 ${checkedOn}`
}
