import { addDays, yearOf } from "../../theme/time/calendarDate"
import { calculateScene } from "../calculateScene"
import { centsInput, formatCnyCents, optionalCents, paidInAll, paidPer, parseCnyToCents } from "../cents"
import {
  calculateCompensation,
  calculateSeniority,
  type CompensationInput,
  type CompensationResult,
  type SeniorityResult,
  SEVERANCE_COUNTS_FROM,
  severanceBasis,
  type TerminationType
} from "../rules/labourCompensation"
import { areLatestWages, DEFAULT_REGION_PARAMS } from "../rules/regionalParameters"
import type { CalculationOutcome, CalculatorSceneDefinition, FieldHints, FormSectionSpec } from "../scene"
import { nonNegativeNumber, writtenNumber } from "../sceneInput"
import { withWarnings } from "../warnings"

export type LaborForm = {
  readonly employmentDate: string
  readonly terminationDate: string
  readonly monthlyWage: string
  readonly terminationType: TerminationType
  readonly avgMonthlyWage: string
  readonly minMonthlyWage: string
  readonly noNotice: boolean
  readonly unsignedMonths: string
  readonly weekdayHours: string
  readonly restDayHours: string
  readonly holidayHours: string
  readonly paidOvertime: string
  readonly unusedLeave: string
  readonly unpaidWages: string
}

const REGION = DEFAULT_REGION_PARAMS

export const DEFAULT_LABOR_FORM: LaborForm = {
  employmentDate: "",
  terminationDate: "",
  monthlyWage: "",
  terminationType: "illegal",
  avgMonthlyWage: centsInput(REGION.avgMonthlyWageCents),
  minMonthlyWage: centsInput(REGION.minMonthlyWageCents),
  noNotice: false,
  unsignedMonths: "",
  weekdayHours: "",
  restDayHours: "",
  holidayHours: "",
  paidOvertime: "",
  unusedLeave: "",
  unpaidWages: ""
}

const TERMINATION_OPTIONS: ReadonlyArray<{ readonly value: TerminationType; readonly label: string }> = [
  { value: "mutualByCompany", label: "协商一致，由公司提出" },
  { value: "article40", label: "公司依《劳动合同法》第 40 条解除" },
  { value: "layoff", label: "经济性裁员" },
  { value: "illegal", label: "违法解除" },
  { value: "forcedResignation", label: "劳动者被迫离职" },
  { value: "companyNonRenewal", label: "公司不续签劳动合同" },
  { value: "voluntary", label: "劳动者主动离职" }
]

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "employmentDate", label: "入职日期", kind: "date", required: true },
      {
        key: "terminationDate",
        label: "离职日期",
        kind: "date",
        required: true,
        extraHintKeys: ["seniorityPreview"]
      },
      { key: "monthlyWage", label: "月工资", kind: "money", required: true, sub: "离职前 12 个月平均" },
      { key: "terminationType", label: "解除方式", kind: "select", options: TERMINATION_OPTIONS }
    ]
  },
  {
    title: `地区参数（已按${REGION.shortLabel}带入，可改）`,
    fields: [
      { key: "avgMonthlyWage", label: "社平工资", kind: "money", required: true, sub: "上年度月平均工资" },
      { key: "minMonthlyWage", label: "最低工资", kind: "money", required: true }
    ]
  },
  {
    title: "加项（可不填）",
    fields: [
      { key: "noNotice", label: "未提前 30 天通知", kind: "switch" },
      { key: "unsignedMonths", label: "未签合同月数", kind: "integer", unit: "月" },
      { key: "weekdayHours", label: "工作日加班时数", kind: "decimal", unit: "时" },
      { key: "restDayHours", label: "休息日加班时数", kind: "decimal", unit: "时" },
      { key: "holidayHours", label: "法定节假日加班时数", kind: "decimal", unit: "时" },
      { key: "paidOvertime", label: "已付加班费", kind: "money" },
      { key: "unusedLeave", label: "未休年休假天数", kind: "decimal", unit: "天" },
      { key: "unpaidWages", label: "拖欠工资", kind: "money" }
    ]
  }
]

const FIELD_KEYS = SECTIONS.flatMap((section) => section.fields.map((field) => field.key))

const describeSeniority = ({ fullYears, remainderMonths, seniorityYears }: SeniorityResult): string =>
  `工龄 ${fullYears} 年 ${remainderMonths} 个月 → 折算 ${seniorityYears} 个月工资`

/** The length of service, as soon as both dates are there and in order. */
const seniorityPreview = (form: LaborForm): SeniorityResult | undefined => {
  try {
    return calculateSeniority(form.employmentDate, form.terminationDate)
  } catch {
    return undefined
  }
}

const fieldHints = (form: LaborForm): FieldHints => {
  const seniority = seniorityPreview(form)
  return {
    ...(seniority !== undefined && {
      seniorityPreview: { text: describeSeniority(seniority), tone: "info" }
    }),
    ...(writtenNumber(form.unusedLeave) % 1 > 0 && {
      unusedLeave: {
        text: "折算后不足 1 整天的部分不支付（《企业职工带薪年休假实施办法》第十二条）",
        tone: "warning"
      }
    })
  }
}

/** The first field that cannot be read ends the calculation, so this order decides which error the user sees. */
const readForm = (form: LaborForm) => {
  const monthlyWageCents = parseCnyToCents(paidPer("月", form.monthlyWage))
  const parameters = {
    avgMonthlyWageCents: parseCnyToCents(paidPer("月", form.avgMonthlyWage)),
    minMonthlyWageCents: parseCnyToCents(paidPer("月", form.minMonthlyWage)),
    severanceCapYears: REGION.severanceCapYears,
    payDaysPerMonth: REGION.payDaysPerMonth
  }
  return {
    employmentDate: form.employmentDate,
    terminationDate: form.terminationDate,
    monthlyWageCents,
    terminationType: form.terminationType,
    noThirtyDayNotice: form.noNotice,
    parameters,
    unsignedContractMonths: nonNegativeNumber(form.unsignedMonths, "未签合同月数", "月", true),
    weekdayOvertimeHours: nonNegativeNumber(form.weekdayHours, "工作日加班时数", "时"),
    restDayOvertimeHours: nonNegativeNumber(form.restDayHours, "休息日加班时数", "时"),
    holidayOvertimeHours: nonNegativeNumber(form.holidayHours, "法定节假日加班时数", "时"),
    paidOvertimeCents: optionalCents(paidInAll(form.paidOvertime)),
    unusedAnnualLeaveDays: nonNegativeNumber(form.unusedLeave, "未休年休假天数", "天"),
    unpaidWagesCents: optionalCents(paidInAll(form.unpaidWages))
  } satisfies CompensationInput
}

const SEVERANCE_LIMITS = {
  cap: "（社平工资 3 倍封顶）",
  minimum: "（月工资低于最低工资，按最低工资计算 ·《劳动合同法实施条例》第 27 条）"
} as const

const describeClaims = (
  form: LaborForm,
  claims: CompensationResult,
  wageCents: number,
  countedYears: number
): ReadonlyArray<string> => {
  const basis = formatCnyCents(claims.severanceBasisCents)
  const lines: ReadonlyArray<readonly [cents: number, describe: (amount: string) => string]> = [
    [
      claims.severanceCents,
      (amount) => `${countedYears} × ${basis} = 经济补偿金 ${amount} ·《劳动合同法》第 46、47 条`
    ],
    [
      claims.illegalTerminationCents,
      (amount) => `${countedYears} × ${basis} × 2 = 违法解除赔偿金 ${amount} ·《劳动合同法》第 48、87 条`
    ],
    [
      claims.noticePayCents,
      (amount) =>
        `未提前 30 天通知：代通知金 ${amount} ·《劳动合同法》第 40 条、《劳动合同法实施条例》第 20 条（此处按所填平均工资计算；依法应按上一个月工资，不同时请核对）`
    ],
    [
      claims.unsignedContractCents,
      (amount) =>
        `未签合同可主张 ${claims.unsignedContractClaimMonths} 个月差额 × ${formatCnyCents(wageCents)} = ${amount} ·《劳动合同法》第 82 条`
    ],
    [
      claims.overtimeCents,
      (amount) =>
        `小时工资 ${formatCnyCents(claims.hourlyWageCents)}，按 1.5 / 2 / 3 倍计算并扣除已付 = ${amount} ·《劳动法》第 44 条`
    ],
    [
      claims.annualLeaveCents,
      (amount) =>
        `未休年休假 ${nonNegativeNumber(form.unusedLeave, "未休年休假天数", "天")} 天 × 日工资 ${formatCnyCents(claims.dailyWageCents)} × 200% = ${amount} ·《企业职工带薪年休假实施办法》第 10、11 条`
    ],
    [claims.unpaidWagesCents, (amount) => `拖欠工资 ${amount} ·《劳动法》第 50 条`]
  ]
  const owed = lines.filter(([cents]) => cents !== 0)
  return owed.length === 0
    ? ["当前解除情形及加项未产生可计金额"]
    : owed.map(([cents, describe]) => describe(formatCnyCents(cents)))
}

/** Warns with the other amount where the law counts other years of service than the steps do. */
const warnOfYears = (input: CompensationInput, claims: CompensationResult): string | null => {
  const owed = ({ illegalTerminationCents, severanceCents }: CompensationResult) =>
    severanceCents + illegalTerminationCents
  // The last day worked counts, too, and may complete half a year. As months differ in length, it is added once after the
  // end and once before the start, and the shorter service counts: 29 February to 28 February is one year.
  const worked = { ...input, terminationDate: addDays(input.terminationDate, 1) }
  const later = calculateCompensation(worked)
  const earlier = calculateCompensation({ ...input, employmentDate: addDays(input.employmentDate, -1) })
  const counted = earlier.seniorityYears < later.seniorityYears ? earlier : later
  if (
    counted.severanceCents > 0 &&
    input.employmentDate < SEVERANCE_COUNTS_FROM &&
    input.terminationDate >= SEVERANCE_COUNTS_FROM
  ) {
    const since = calculateCompensation({ ...worked, employmentDate: SEVERANCE_COUNTS_FROM })
    return `经济补偿金自 ${SEVERANCE_COUNTS_FROM} 起算为 ${formatCnyCents(since.severanceCents)}，此前的年限按当时规定另计（《劳动合同法》第九十七条第三款）`
  }
  if (owed(counted) === owed(claims)) return null
  const label = counted.severanceCents > 0 ? "经济补偿金" : "违法解除赔偿金"
  return `计入离职当日，${label}为 ${formatCnyCents(owed(counted))}：工龄折算 ${counted.seniorityYears} 个月工资（《劳动合同法》第四十七条）`
}

/**
 * Severance is limited by the average wage of the year before the employment ended, which need not be the latest. In the
 * last ten years no limit was lower than half of today's, so wages below that half need no warning.
 */
const warnOfOtherWages = (input: CompensationInput, claims: CompensationResult): string | null => {
  const [ended, fitting] = [yearOf(input.terminationDate), yearOf(REGION.dataVersion)]
  const isFilledIn = input.parameters?.avgMonthlyWageCents === REGION.avgMonthlyWageCents
  const mayDiffer =
    ended > fitting
      ? !areLatestWages(REGION)
      : ended < fitting &&
        claims.severanceCents + claims.illegalTerminationCents > 0 &&
        input.monthlyWageCents > 1.5 * REGION.avgMonthlyWageCents
  return isFilledIn && mayDiffer
    ? `带入的是${REGION.shortLabel} ${fitting - 1} 年度的社平工资，${ended} 年离职的应按 ${ended - 1} 年度的填写（《劳动合同法》第四十七条）`
    : null
}

const describeParameters = (avgMonthlyWageCents: number, minMonthlyWageCents: number): string => {
  const overridden =
    avgMonthlyWageCents !== REGION.avgMonthlyWageCents || minMonthlyWageCents !== REGION.minMonthlyWageCents
  return [
    `${REGION.label} ${REGION.dataVersion}`,
    `社平工资 ${formatCnyCents(avgMonthlyWageCents)}`,
    `最低工资 ${formatCnyCents(minMonthlyWageCents)}`,
    `${REGION.payDaysPerMonth} 计薪日`,
    `来源：${REGION.source}${overridden ? "（含手填覆盖）" : ""}`
  ].join(" · ")
}

const calculate = (form: LaborForm): CalculationOutcome =>
  calculateScene(() => {
    const input = readForm(form)
    const { monthlyWageCents, parameters } = input
    const claims = calculateCompensation(input)
    const { seniorityYears } = claims
    const { limit, years } = severanceBasis(monthlyWageCents, seniorityYears, parameters)
    const termination = TERMINATION_OPTIONS.find((option) => option.value === form.terminationType)
    return {
      primary: formatCnyCents(claims.totalCents),
      summary: `${seniorityYears}年工龄/月薪${form.monthlyWage.trim().replace(/^每?月/, "")}/${termination?.label ?? ""}`,
      steps: [
        describeSeniority({
          fullYears: claims.seniorityFullYears,
          remainderMonths: claims.seniorityRemainderMonths,
          seniorityYears
        }),
        `经济补偿计算基数 ${formatCnyCents(claims.severanceBasisCents)}${limit === null ? "" : SEVERANCE_LIMITS[limit]}`,
        ...describeClaims(form, claims, monthlyWageCents, years)
      ],
      legalBasis: [
        "《劳动合同法》第 40、46、47、48、82、87 条",
        "《劳动法》第 44、50 条",
        "《企业职工带薪年休假实施办法》第 10、11 条"
      ],
      parameterVersion: describeParameters(parameters.avgMonthlyWageCents, parameters.minMonthlyWageCents),
      ...withWarnings(warnOfYears(input, claims), warnOfOtherWages(input, claims))
    }
  })

export const labourScene: CalculatorSceneDefinition<LaborForm> = {
  defaultForm: DEFAULT_LABOR_FORM,
  formSections: () => SECTIONS,
  visibleFields: () => FIELD_KEYS,
  fieldHints,
  calculate,
  resultLabel: () => "赔偿合计"
}
