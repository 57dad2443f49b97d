import { calculateScene } from "../calculateScene"
import { formatCnyCents, parseCnyToCents } from "../cents"
import { type CalendarDayCount, countCalendarDays } from "../rules/calendarDays"
import { type ExactFraction, exactly, product } from "../rules/exactFraction"
import { formerLprOn, LPR_LIMITS_SINCE } from "../rules/formerLpr"
import {
  LPR_TABLE,
  lprMultiple,
  penaltyByDailyRate,
  percentText,
  publishedPercentText,
  simpleInterest
} from "../rules/interest"
import type {
  CalculationOutcome,
  CalculationResult,
  CalculatorSceneDefinition,
  FieldHints,
  FieldOption,
  FormSectionSpec
} from "../scene"
import { CalculatorInputError, nonNegativeNumber } from "../sceneInput"
import { withWarnings } from "../warnings"

export type InterestForm = {
  readonly interestKind: "interest" | "penalty"
  readonly interestBase: string
  readonly interestStart: string
  readonly interestEnd: string
  readonly interestBasis: 365 | 360
  readonly rateMode: "oneYear" | "overFiveYear" | "custom"
  readonly lprMultiplier: string
  readonly customAnnualRate: string
  readonly penaltyDays: string
  readonly dailyTenThousand: string
}

export const DEFAULT_INTEREST_FORM: InterestForm = {
  interestKind: "interest",
  interestBase: "",
  interestStart: "",
  interestEnd: "",
  interestBasis: 365,
  rateMode: "oneYear",
  lprMultiplier: "1",
  customAnnualRate: "",
  penaltyDays: "",
  dailyTenThousand: "5"
}

const INTEREST_KIND_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "interest", label: "单利" },
  { value: "penalty", label: "按每日万分比计算违约金" }
]

const RATE_MODE_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "oneYear", label: "一年期 LPR" },
  { value: "overFiveYear", label: "五年期以上 LPR" },
  { value: "custom", label: "手填年利率" }
]

export const INTEREST_BASIS_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: 365, label: "365 天" },
  { value: 360, label: "360 天" }
]

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "interestKind", label: "计算方式", kind: "select", options: INTEREST_KIND_OPTIONS },
      { key: "interestBase", label: "本金/基数", kind: "money", required: true },
      { key: "interestStart", label: "起息日期", kind: "date", required: true },
      {
        key: "interestEnd",
        label: "截止日期",
        kind: "date",
        required: true,
        extraHintKeys: ["interestDays"]
      },
      {
        key: "dailyTenThousand",
        label: "每日万分比",
        kind: "decimal",
        required: true,
        sub: "如万分之五填 5"
      },
      { key: "penaltyDays", label: "逾期天数", kind: "integer", required: true, unit: "天" }
    ]
  },
  {
    title: "利率",
    fields: [
      { key: "rateMode", label: "利率依据", kind: "select", options: RATE_MODE_OPTIONS },
      { key: "customAnnualRate", label: "年利率", kind: "decimal", required: true, unit: "%" },
      { key: "lprMultiplier", label: "LPR 倍数", kind: "decimal", required: true, unit: "倍" },
      { key: "interestBasis", label: "年天数", kind: "select", options: INTEREST_BASIS_OPTIONS }
    ]
  }
]

/** The day of the loan itself bears no interest, the day of repayment does. */
const countInterestDays = ({ interestStart: start, interestEnd: end }: InterestForm): CalendarDayCount =>
  countCalendarDays({ start, end, includeStart: false, includeEnd: true })

const interestDaysPreview = (form: InterestForm): string | null => {
  if (form.interestKind !== "interest") return null
  try {
    return `本次计息 ${countInterestDays(form).days} 天`
  } catch {
    return null
  }
}

/** Says beside the choice of a rate when it was published, so that the user need not open the details for that. */
const rateHint = ({ rateMode }: InterestForm): FieldHints => {
  if (rateMode === "custom") return {}
  const [row] = LPR_TABLE
  const text = `按 ${row.effectiveFrom} 公布的 ${percentText(exactly(row[rateMode]))}% 计算，使用前请核对`
  return { rateMode: { text, tone: "info" } }
}

const fieldHints = (form: InterestForm): FieldHints =>
  form.interestKind === "interest"
    ? {
        interestDays: { text: interestDaysPreview(form) ?? "选择起止日期后自动计算天数", tone: "info" },
        ...rateHint(form)
      }
    : {}

const ownMultiple = (form: InterestForm): number => nonNegativeNumber(form.lprMultiplier, "LPR 倍数", "倍")

const chosenRate = (
  form: InterestForm
): { readonly annualRate: ExactFraction; readonly step: string; readonly parameterVersion: string } => {
  if (form.rateMode === "custom") {
    const percent = nonNegativeNumber(form.customAnnualRate, "年利率", "年%")
    return {
      annualRate: product(percent, 0.01),
      step: `手填年利率 ${percent}%`,
      parameterVersion: "利率由用户手填，无内置参数版本"
    }
  }
  const { annualRate, formula } = lprMultiple(ownMultiple(form), form.rateMode)
  const [{ source, effectiveFrom, note }] = LPR_TABLE
  return {
    annualRate,
    step: `${formula} = ${publishedPercentText(annualRate)}%`,
    parameterVersion: `${source} · 期次 ${effectiveFrom} · ${note}`
  }
}

/** Warns when an older rate may apply: that of the day of the contract, which is never later than the interest's first day. */
const warnOfFormerRate = (
  form: InterestForm,
  amountAt: (annualRate: ExactFraction) => string
): string | null => {
  const { interestStart: start, rateMode } = form
  if (rateMode === "custom") return null
  if (start >= LPR_TABLE[0].effectiveFrom) {
    // The contract may still be older, as when the interest is counted from a partial repayment on.
    return ownMultiple(form) === 4
      ? `合同在 ${LPR_TABLE[0].effectiveFrom} 前成立的，上限是成立时一年期 LPR 的四倍，请手填年利率（民间借贷司法解释第二十五条）；在 ${LPR_LIMITS_SINCE} 前成立的另有规定（第三十一条）`
      : null
  }
  const rate = formerLprOn(start)
  if (rate === undefined) {
    return `${LPR_LIMITS_SINCE} 前成立的借贷合同另有规定，请核对利率（民间借贷司法解释第三十一条）`
  }
  const amount = amountAt(lprMultiple(ownMultiple(form), rateMode, rate).annualRate)
  return `按 ${start} 的 LPR ${publishedPercentText(exactly(rate[rateMode]))}% 计算为 ${amount}：民间借贷的利率上限是合同成立时一年期 LPR 的四倍（民间借贷司法解释第二十五条）`
}

const interestResult = (form: InterestForm, principalCents: number): CalculationResult => {
  let days: number
  try {
    ;({ days } = countInterestDays(form))
  } catch {
    throw new CalculatorInputError("请选择有效的计息起止日期")
  }
  const { annualRate, step, parameterVersion } = chosenRate(form)
  const basis = form.interestBasis
  const amountAt = (rate: ExactFraction) =>
    formatCnyCents(simpleInterest({ principalCents, annualRate: rate, days, basis }).cents)
  const amount = amountAt(annualRate)
  return {
    primary: amount,
    summary: `单利/本金${form.interestBase.trim()}/${days}天`,
    steps: [
      step,
      `${formatCnyCents(principalCents)} × ${percentText(annualRate)}% × ${days} 天 ÷ ${basis} = ${amount}`
    ],
    legalBasis: [
      "利率按当事人约定或所选 LPR 计算；民间借贷司法保护上限参见《最高人民法院关于审理民间借贷案件适用法律若干问题的规定》第二十五条"
    ],
    parameterVersion,
    ...withWarnings(warnOfFormerRate(form, amountAt))
  }
}

const penaltyResult = (form: InterestForm, baseCents: number): CalculationResult => {
  const days = nonNegativeNumber(form.penaltyDays, "天数", "天", true)
  const rate = nonNegativeNumber(form.dailyTenThousand, "每日万分比", "日‱")
  const penalty = penaltyByDailyRate({ baseCents, dailyRatePerTenThousand: rate, days })
  const amount = formatCnyCents(penalty.cents)
  return {
    primary: amount,
    summary: `违约金/基数${form.interestBase.trim()}/${days}天`,
    steps: [`${formatCnyCents(baseCents)} × 每日万分之 ${rate} × ${days} 天 = ${amount}`],
    legalBasis: [penalty.legalBasis],
    parameterVersion: "日万分比与天数由用户手填，无动态内置参数"
  }
}

const calculate = (form: InterestForm): CalculationOutcome =>
  calculateScene(() => {
    const baseCents = parseCnyToCents(form.interestBase)
    return form.interestKind === "penalty" ? penaltyResult(form, baseCents) : interestResult(form, baseCents)
  })

const visibleFields = (form: InterestForm): ReadonlyArray<string> =>
  form.interestKind === "interest"
    ? [
        "interestKind",
        "interestBase",
        "interestStart",
        "interestEnd",
        "rateMode",
        form.rateMode === "custom" ? "customAnnualRate" : "lprMultiplier",
        "interestBasis"
      ]
    : ["interestKind", "interestBase", "dailyTenThousand", "penaltyDays"]

export const interestScene: CalculatorSceneDefinition<InterestForm> = {
  defaultForm: DEFAULT_INTEREST_FORM,
  formSections: () => SECTIONS,
  visibleFields,
  fieldHints,
  calculate,
  resultLabel: ({ interestKind }) => (interestKind === "penalty" ? "违约金" : "利息"),
  changeField: (form, key, value) => ({ ...form, [key]: key === "interestBasis" ? Number(value) : value })
}
