import { type CalendarDate, plusMonths, yearOf } from "../../theme/time/calendarDate"
import { requirePositiveCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import { add, divide, exactly, negate, product } from "./exactFraction"
import { readDate } from "./readDate"
import { DEFAULT_REGION_PARAMS, type RegionParams } from "./regionalParameters"
import { roundCents, sumCents } from "./rounding"

/** How the employment ended. */
export type TerminationType =
  | "mutualByCompany"
  | "article40"
  | "layoff"
  | "illegal"
  | "forcedResignation"
  | "companyNonRenewal"
  | "voluntary"

const SEVERANCE_TYPES: ReadonlySet<TerminationType | undefined> = new Set<TerminationType>([
  "mutualByCompany",
  "article40",
  "layoff",
  "forcedResignation",
  "companyNonRenewal"
])

/** Double wages are owed from the second month without a written contract to the twelfth. */
const MAX_UNSIGNED_CLAIM_MONTHS = 11

export interface SeniorityResult {
  readonly fullYears: number
  /** Whole months beyond the full years. */
  readonly remainderMonths: number
  /** How many monthly wages the service converts to, a multiple of 0.5. */
  readonly seniorityYears: number
}

type CompensationParameters = Pick<
  RegionParams,
  "avgMonthlyWageCents" | "minMonthlyWageCents" | "severanceCapYears" | "payDaysPerMonth"
>

export interface CompensationInput {
  readonly employmentDate: string
  readonly terminationDate: string
  readonly monthlyWageCents: number
  /** Without it nothing is owed for the termination itself. */
  readonly terminationType?: TerminationType | undefined
  readonly noThirtyDayNotice?: boolean
  readonly unsignedContractMonths?: number
  readonly weekdayOvertimeHours?: number
  readonly restDayOvertimeHours?: number
  readonly holidayOvertimeHours?: number
  readonly paidOvertimeCents?: number
  readonly unusedAnnualLeaveDays?: number
  readonly unpaidWagesCents?: number
  readonly parameters?: CompensationParameters
}

export interface CompensationResult {
  readonly seniorityFullYears: number
  readonly seniorityRemainderMonths: number
  readonly seniorityYears: number
  readonly severanceBasisCents: number
  readonly dailyWageCents: number
  readonly hourlyWageCents: number
  readonly unsignedContractClaimMonths: number
  readonly severanceCents: number
  readonly noticePayCents: number
  readonly illegalTerminationCents: number
  readonly unsignedContractCents: number
  readonly overtimeCents: number
  readonly annualLeaveCents: number
  readonly unpaidWagesCents: number
  readonly totalCents: number
}

/** Severance counts years of service from this day on. For earlier ones the rules of that time apply. */
export const SEVERANCE_COUNTS_FROM: CalendarDate = "2008-01-01"

const DATE_MESSAGES = { malformed: "日期格式必须为 YYYY-MM-DD", unreal: "日期无效" }

/** Length of service. A rest shorter than six months counts as half a year, a longer one as a whole year. */
export const calculateSeniority = (employmentDate: string, terminationDate: string): SeniorityResult => {
  const start = readDate(employmentDate, DATE_MESSAGES)
  const end = readDate(terminationDate, DATE_MESSAGES)
  if (end < start) throw new CalculatorInputError("离职日期不能早于入职日期")

  const calendarYears = yearOf(end) - yearOf(start)
  const fullYears = plusMonths(start, 12 * calendarYears) > end ? calendarYears - 1 : calendarYears
  const anniversary = plusMonths(start, 12 * fullYears)
  if (anniversary === end) return { fullYears, remainderMonths: 0, seniorityYears: fullYears }

  // Counted from the anniversary: after a start on 29 February it is on the 28th, and months end a day earlier. There are
  // never more than 11. 2020-02-29 to 2024-02-28 is 3 years and 11 months, because the fourth year ends on the 29th.
  let remainderMonths = 0
  while (remainderMonths < 11 && plusMonths(anniversary, remainderMonths + 1) <= end) remainderMonths += 1
  return { fullYears, remainderMonths, seniorityYears: fullYears + (remainderMonths >= 6 ? 1 : 0.5) }
}

interface SeveranceBasis {
  readonly wageCents: number
  readonly years: number
  /** The limit that is used in place of the wage. Null if the wage itself counts. */
  readonly limit: "cap" | "minimum" | null
}

/**
 * What severance is counted from: the wage, but no less than the minimum wage. Above three times the region's average
 * wage, both wage and years are capped.
 */
export const severanceBasis = (
  monthlyWageCents: number,
  seniorityYears: number,
  { avgMonthlyWageCents, minMonthlyWageCents, severanceCapYears }: CompensationParameters
): SeveranceBasis => {
  const capCents = 3 * avgMonthlyWageCents
  if (monthlyWageCents > capCents) {
    return { limit: "cap", wageCents: capCents, years: Math.min(seniorityYears, severanceCapYears) }
  }
  return monthlyWageCents < minMonthlyWageCents
    ? { limit: "minimum", wageCents: minMonthlyWageCents, years: seniorityYears }
    : { limit: null, wageCents: monthlyWageCents, years: seniorityYears }
}

const requireNotNegative = (value: number, label: string): void => {
  if (!Number.isFinite(value) || value < 0) throw new CalculatorInputError(`${label}不能为负数`)
}

const requirePositive = (value: number, label: string): void => {
  if (!Number.isFinite(value) || value <= 0) throw new CalculatorInputError(`${label}无效`)
}

/** What an employee can claim when the employment ends. */
export const calculateCompensation = (input: CompensationInput): CompensationResult => {
  const {
    monthlyWageCents: wage,
    terminationType,
    noThirtyDayNotice = false,
    unsignedContractMonths = 0,
    weekdayOvertimeHours = 0,
    restDayOvertimeHours = 0,
    holidayOvertimeHours = 0,
    paidOvertimeCents = 0,
    unusedAnnualLeaveDays = 0,
    unpaidWagesCents = 0,
    parameters = DEFAULT_REGION_PARAMS
  } = input

  requirePositiveCents(parameters.avgMonthlyWageCents, "社平工资")
  requirePositiveCents(parameters.minMonthlyWageCents, "最低工资")
  requirePositive(parameters.severanceCapYears, "封顶年限")
  requirePositive(parameters.payDaysPerMonth, "月计薪日")
  requireNotNegative(wage, "月工资")
  requirePositiveCents(wage, "月工资")

  const seniority = calculateSeniority(input.employmentDate, input.terminationDate)
  const basis = severanceBasis(wage, seniority.seniorityYears, parameters)
  const severanceCents = SEVERANCE_TYPES.has(terminationType)
    ? roundCents(product(basis.years, basis.wageCents))
    : 0
  const illegalTerminationCents =
    terminationType === "illegal" ? roundCents(product(basis.years, basis.wageCents, 2)) : 0
  const noticePayCents = terminationType === "article40" && noThirtyDayNotice ? wage : 0

  requireNotNegative(unsignedContractMonths, "未签合同月数")
  if (!Number.isInteger(unsignedContractMonths)) throw new CalculatorInputError("未签合同月数必须是整数")
  const unsignedContractClaimMonths = Math.min(
    Math.max(unsignedContractMonths - 1, 0),
    MAX_UNSIGNED_CLAIM_MONTHS
  )

  // Overtime is paid from the minimum wage at least; annual leave from the wage as it is.
  const dailyCents = (monthlyCents: number) =>
    roundCents(divide(exactly(monthlyCents), exactly(parameters.payDaysPerMonth)))
  const dailyWageCents = dailyCents(wage)
  const hourlyWageCents = roundCents(
    product(dailyCents(Math.max(wage, parameters.minMonthlyWageCents)), 1 / 8)
  )

  requireNotNegative(weekdayOvertimeHours, "平日加班小时")
  requireNotNegative(restDayOvertimeHours, "休息日加班小时")
  requireNotNegative(holidayOvertimeHours, "法定节假日加班小时")
  requireNotNegative(paidOvertimeCents, "已付加班费")
  const overtimeOwed = [
    product(weekdayOvertimeHours, hourlyWageCents, 1.5),
    product(restDayOvertimeHours, hourlyWageCents, 2),
    product(holidayOvertimeHours, hourlyWageCents, 3),
    negate(exactly(paidOvertimeCents))
  ].reduce(add)

  requireNotNegative(unusedAnnualLeaveDays, "未休年假天数")
  requireNotNegative(unpaidWagesCents, "拖欠工资")
  if (!Number.isInteger(unpaidWagesCents)) throw new CalculatorInputError("拖欠工资必须是整数分")

  const claims = {
    severanceCents,
    noticePayCents,
    illegalTerminationCents,
    unsignedContractCents: roundCents(product(unsignedContractClaimMonths, wage)),
    overtimeCents: overtimeOwed.numerator > 0n ? roundCents(overtimeOwed) : 0,
    annualLeaveCents: roundCents(product(unusedAnnualLeaveDays, dailyWageCents, 2)),
    unpaidWagesCents
  }
  return {
    seniorityFullYears: seniority.fullYears,
    seniorityRemainderMonths: seniority.remainderMonths,
    seniorityYears: seniority.seniorityYears,
    severanceBasisCents: basis.wageCents,
    dailyWageCents,
    hourlyWageCents,
    unsignedContractClaimMonths,
    ...claims,
    totalCents: sumCents(Object.values(claims))
  }
}
