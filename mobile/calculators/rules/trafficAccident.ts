import { requirePositiveCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import type { CompensationItem } from "./compensationItem"
import { divideHalfUp, sumCents, toCents } from "./rounding"

/** Somebody whom the victim supported, alone or with others. */
export interface TrafficDependentInput {
  readonly name: string
  readonly age: number
  /** How many people owe this dependant support, the victim included. */
  readonly supporterCount: number
}

export interface TrafficAccidentInput {
  readonly outcome: "injury" | "death"
  readonly victimAge: number
  /** Set for an injury only, like the coefficient below. Only the coefficient changes the amount. */
  readonly disabilityLevel?: number | undefined
  readonly disabilityCoefficientPercent?: number | undefined
  readonly annualDisposableIncomeCents: number
  /** Only needed if there are dependants. */
  readonly annualConsumptionCents?: number | undefined
  readonly medicalCents?: number | undefined
  readonly transportationCents?: number | undefined
  readonly mentalDistressCents?: number | undefined
  readonly lostWorkDays?: number | undefined
  readonly dailyIncomeCents?: number | undefined
  readonly nursingDays?: number | undefined
  readonly dailyNursingCents?: number | undefined
  readonly hospitalDays?: number | undefined
  readonly dailyFoodCents?: number | undefined
  readonly nutritionDays?: number | undefined
  readonly dailyNutritionCents?: number | undefined
  readonly dependents?: ReadonlyArray<TrafficDependentInput>
}

/** What may be claimed at most where several dependants together exceed the yearly limit. */
export interface DependentsCap {
  readonly dependentsCents: number
  readonly totalCents: number
}

interface TrafficAccidentResult {
  readonly compensationYears: number
  /** In percent; 100 for a death. */
  readonly disabilityCoefficient: number
  readonly totalCents: number
  readonly items: ReadonlyArray<CompensationItem>
  /** Null while the dependants keep to the yearly limit. `items` and `totalCents` are never capped. */
  readonly dependentsCap: DependentsCap | null
  readonly legalBasis: ReadonlyArray<string>
  readonly dataVersion: string
}

const isWhole = (value: number | undefined, least: number, most = Number.MAX_SAFE_INTEGER): value is number =>
  value !== undefined && Number.isSafeInteger(value) && value >= least && value <= most

const requireAge = (age: number, message: string): void => {
  if (!isWhole(age, 0, 150)) throw new CalculatorInputError(message)
}

/** For how many years a disability or a death is compensated. */
export const compensationYearsForAge = (age: number): number => {
  requireAge(age, "年龄无效")
  if (age < 60) return 20
  return age < 75 ? 80 - age : 5
}

/** For how many years a dependant is supported: until 18, or as long as an adult is compensated. */
export const dependentYearsForAge = (age: number): number => {
  requireAge(age, "被扶养人年龄无效")
  return age < 18 ? 18 - age : compensationYearsForAge(age)
}

const disabilityCoefficient = (input: TrafficAccidentInput): number => {
  if (input.outcome === "death") return 100
  if (!isWhole(input.disabilityLevel, 1, 10)) throw new CalculatorInputError("请选择伤残等级")
  if (!isWhole(input.disabilityCoefficientPercent, 1, 100)) {
    throw new CalculatorInputError("请填写 1 至 100 之间的整数伤残系数")
  }
  return input.disabilityCoefficientPercent
}

const enteredItems = (label: string, cents = 0): ReadonlyArray<CompensationItem> => {
  if (!isWhole(cents, 0)) throw new CalculatorInputError(`${label}必须是非负整数分`)
  return cents === 0 ? [] : [{ label, cents, formula: "按用户填写金额" }]
}

const dailyItems = (label: string, days = 0, dailyCents?: number): ReadonlyArray<CompensationItem> => {
  if (!isWhole(days, 0)) throw new CalculatorInputError(`${label}天数无效`)
  if (days === 0 && dailyCents === undefined) return []
  if (days === 0 || dailyCents === undefined) {
    throw new CalculatorInputError(`${label}天数与每日标准需同时填写`)
  }
  requirePositiveCents(dailyCents, `${label}每日标准`)
  const cents = toCents(BigInt(dailyCents) * BigInt(days))
  return [{ label, cents, formula: `${days} 天 × 每日标准` }]
}

/** One dependant's part of a year's consumption, and for how long it is paid. */
interface DependentShare {
  readonly years: number
  readonly supporterCount: bigint
}

/**
 * What several dependants may claim together: in no year more than one resident's consumption. Null where no
 * year exceeds that. Counted in fractions of the yearly figure, so that no rounding looks like an excess.
 */
const cappedDependentsCents = (
  consumptionCents: number,
  coefficient: number,
  shares: ReadonlyArray<DependentShare>
): number | null => {
  const wholeYear = shares.reduce((product, { supporterCount }) => product * supporterCount, 100n)
  let claimed = 0n
  let allowed = 0n
  for (let year = 0; shares.some(({ years }) => years > year); year += 1) {
    const ofYear = shares
      .filter(({ years }) => years > year)
      .reduce((sum, share) => sum + (BigInt(coefficient) * wholeYear) / (100n * share.supporterCount), 0n)
    claimed += ofYear
    allowed += ofYear < wholeYear ? ofYear : wholeYear
  }
  return allowed < claimed ? toCents(divideHalfUp(BigInt(consumptionCents) * allowed, wholeYear)) : null
}

/** What a person injured in a traffic accident, or the family of one who died, can claim. */
export const calculateTrafficAccident = (input: TrafficAccidentInput): TrafficAccidentResult => {
  const { outcome, annualDisposableIncomeCents: income, annualConsumptionCents: consumption } = input
  if (outcome !== "injury" && outcome !== "death") throw new CalculatorInputError("事故后果无效")
  requireAge(input.victimAge, "受害人年龄无效")
  requirePositiveCents(income, "上年度居民人均可支配收入")
  const years = compensationYearsForAge(input.victimAge)
  const coefficient = disabilityCoefficient(input)

  const victimItems: ReadonlyArray<CompensationItem> = [
    {
      label: outcome === "injury" ? "残疾赔偿金" : "死亡赔偿金",
      cents: toCents(divideHalfUp(BigInt(income) * BigInt(years * coefficient), 100n)),
      formula: `上年度居民人均可支配收入 × ${years} 年${outcome === "injury" ? ` × ${coefficient}%` : ""}`
    },
    ...enteredItems("医疗费", input.medicalCents),
    ...enteredItems("交通费", input.transportationCents),
    ...enteredItems("精神损害抚慰金", input.mentalDistressCents),
    ...dailyItems("误工费", input.lostWorkDays, input.dailyIncomeCents),
    ...dailyItems("护理费", input.nursingDays, input.dailyNursingCents),
    ...dailyItems("住院伙食补助费", input.hospitalDays, input.dailyFoodCents),
    ...dailyItems("营养费", input.nutritionDays, input.dailyNutritionCents)
  ]

  const dependentItems: Array<CompensationItem> = []
  let cappedCents: number | null = null
  if (input.dependents !== undefined && input.dependents.length > 0) {
    requirePositiveCents(consumption, "上年度居民人均消费支出")
    const shares: Array<DependentShare> = []
    for (const { name, age, supporterCount } of input.dependents) {
      const supportYears = dependentYearsForAge(age)
      if (!isWhole(supporterCount, 1)) throw new CalculatorInputError("扶养人数必须是正整数")
      shares.push({ years: supportYears, supporterCount: BigInt(supporterCount) })
      dependentItems.push({
        label: name.trim() === "" ? "被扶养人生活费" : `被扶养人生活费（${name}）`,
        cents: toCents(
          divideHalfUp(
            BigInt(consumption) * BigInt(supportYears * coefficient),
            100n * BigInt(supporterCount)
          )
        ),
        formula: `上年度居民人均消费支出 × ${supportYears} 年 ÷ ${supporterCount} 人 × ${coefficient}%`
      })
    }
    cappedCents = cappedDependentsCents(consumption, coefficient, shares)
  }

  const items = [...victimItems, ...dependentItems]
  return {
    compensationYears: years,
    disabilityCoefficient: coefficient,
    totalCents: sumCents(items.map((item) => item.cents)),
    items,
    dependentsCap:
      cappedCents === null
        ? null
        : {
            dependentsCents: cappedCents,
            totalCents: sumCents([...victimItems.map((item) => item.cents), cappedCents])
          },
    legalBasis: [
      "《中华人民共和国民法典》第一千一百七十九条、第一千一百八十条",
      "《最高人民法院关于审理人身损害赔偿案件适用法律若干问题的解释》相关规定"
    ],
    dataVersion: "年限规则核对日期 2026-08-30；地区动态参数以本次参数来源与版本为准，其他费用由用户填写"
  }
}
