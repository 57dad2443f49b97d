import { requirePositiveCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import type { CompensationItem, PendingCompensationItem } from "./compensationItem"
import { product } from "./exactFraction"
import { roundCents, sumCents } from "./rounding"

/** From the most severe to the least. */
export const DISABILITY_LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const

/** Months of the wage basis that are paid once for the disability, by level. */
const DISABILITY_MONTHS: { readonly [level: number]: number } = {
  1: 27,
  2: 25,
  3: 23,
  4: 21,
  5: 18,
  6: 16,
  7: 13,
  8: 11,
  9: 9,
  10: 7
}

/** Up to this level an allowance is paid every month; beyond it, subsidies once the employment has ended. */
const LAST_ALLOWANCE_LEVEL = 4

export const hasMonthlyAllowance = (disabilityLevel: number): boolean =>
  disabilityLevel <= LAST_ALLOWANCE_LEVEL

export interface WorkInjuryInput {
  readonly disabilityLevel: number
  readonly monthlyWageCents: number
  readonly regionalAverageMonthlyWageCents: number
  readonly employmentEnded: boolean
  readonly paidLeaveMonths?: number | undefined
  /** If this is missing, its item stays pending. The same is true for the months below. */
  readonly disabilityAllowancePercent?: number | undefined
  readonly medicalSubsidyMonths?: number | undefined
  readonly employmentSubsidyMonths?: number | undefined
}

export interface WorkInjuryResult {
  readonly wageBasisCents: number
  /** What is paid once, the wages of the paid leave included; the monthly allowance is not part of it. */
  readonly lumpSumTotalCents: number
  readonly monthlyAllowanceCents: number | null
  readonly items: ReadonlyArray<CompensationItem | PendingCompensationItem>
  readonly legalBasis: ReadonlyArray<string>
  readonly dataVersion: string
}

const requireMonths = (value: number | undefined, label: string): void => {
  if (value !== undefined && !(Number.isFinite(value) && value >= 0)) {
    throw new CalculatorInputError(`${label}月数不能为负数`)
  }
}

const pending = (label: string, reason: string): PendingCompensationItem => ({
  label,
  cents: null,
  formula: "待填",
  required: true,
  reason
})

/** The employee's wage, but no less than 60% and no more than 300% of the region's average. */
const wageBasis = (wageCents: number, averageCents: number): number => {
  const floorCents = roundCents(product(averageCents, 0.6))
  return Math.min(Math.max(wageCents, floorCents), averageCents * 3)
}

/** What an employee disabled by a work injury is owed. */
export const calculateWorkInjury = (input: WorkInjuryInput): WorkInjuryResult => {
  const { monthlyWageCents: wage, regionalAverageMonthlyWageCents: average, paidLeaveMonths = 0 } = input
  const disabilityMonths = DISABILITY_MONTHS[input.disabilityLevel]
  if (disabilityMonths === undefined) throw new CalculatorInputError("伤残等级无效")
  requirePositiveCents(wage, "本人工资")
  requirePositiveCents(average, "统筹地区月平均工资")
  if (!Number.isSafeInteger(average * 3)) throw new CalculatorInputError("统筹地区月平均工资超出支持范围")
  requireMonths(paidLeaveMonths, "停工留薪期")

  const basis = wageBasis(wage, average)
  const lumpSums: ReadonlyArray<CompensationItem> = [
    {
      label: "一次性伤残补助金",
      cents: roundCents(product(basis, disabilityMonths)),
      formula: `${disabilityMonths} 个月 × 工资基数`
    },
    {
      label: "停工留薪期工资",
      cents: roundCents(product(wage, paidLeaveMonths)),
      formula: `${paidLeaveMonths} 个月 × 本人工资`
    }
  ]
  const allowance = hasMonthlyAllowance(input.disabilityLevel)
    ? monthlyAllowance(basis, input.disabilityAllowancePercent)
    : null
  const subsidies =
    input.employmentEnded && !hasMonthlyAllowance(input.disabilityLevel)
      ? endOfEmploymentSubsidies(input)
      : []

  return {
    wageBasisCents: basis,
    lumpSumTotalCents: sumCents([...lumpSums, ...subsidies].map((item) => item.cents ?? 0)),
    monthlyAllowanceCents: allowance?.cents ?? null,
    items: [...lumpSums, ...(allowance === null ? [] : [allowance]), ...subsidies],
    legalBasis: [
      "《工伤保险条例》第三十三条",
      "《工伤保险条例》第三十五条",
      "《工伤保险条例》第三十六条",
      "《工伤保险条例》第三十七条",
      "《工伤保险条例》第六十四条"
    ],
    dataVersion: "法规规则核对日期 2026-08-30；地区动态参数以本次参数来源与版本为准"
  }
}

const monthlyAllowance = (
  basisCents: number,
  percent: number | undefined
): CompensationItem | PendingCompensationItem => {
  const label = "伤残津贴（每月）"
  if (percent === undefined) return pending(label, "请按现行条例填写对应比例")
  if (!(percent >= 0 && percent <= 100)) throw new CalculatorInputError("伤残津贴比例必须在 0 至 100 之间")
  return { label, cents: roundCents(product(basisCents, percent, 0.01)), formula: `工资基数 × ${percent}%` }
}

const endOfEmploymentSubsidies = (
  input: WorkInjuryInput
): ReadonlyArray<CompensationItem | PendingCompensationItem> => {
  requireMonths(input.medicalSubsidyMonths, "医疗补助金")
  requireMonths(input.employmentSubsidyMonths, "就业补助金")
  const subsidy = (label: string, months: number | undefined) =>
    months === undefined
      ? pending(label, "各省标准不同，请填写")
      : {
          label,
          cents: roundCents(product(input.regionalAverageMonthlyWageCents, months)),
          formula: `${months} 个月 × 统筹地区月平均工资`
        }
  return [
    subsidy("一次性工伤医疗补助金", input.medicalSubsidyMonths),
    subsidy("一次性伤残就业补助金", input.employmentSubsidyMonths)
  ]
}
