import { calculateScene } from "../calculateScene"
import { formatCnyCents, parseCnyToCents } from "../cents"
import {
  COURT_FEE_AUTHORITY,
  type CourtFeeStep,
  halve,
  laborDisputeFee,
  propertyCaseFee
} from "../rules/courtFees"
import type { CalculationOutcome, CalculatorSceneDefinition, FieldOption, FormSectionSpec } from "../scene"

type CourtForm = {
  readonly courtKind: "property" | "labor"
  readonly claimAmount: string
  readonly courtReduction: "none" | "simple" | "settled"
}

export const DEFAULT_COURT_FORM: CourtForm = {
  courtKind: "property",
  claimAmount: "",
  courtReduction: "none"
}

const COURT_KIND_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "property", label: "财产案件" },
  { value: "labor", label: "劳动争议案件" }
]

const COURT_REDUCTION_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "none", label: "不减半" },
  { value: "simple", label: "简易程序减半" },
  { value: "settled", label: "调解或撤诉减半" }
]

const SECTIONS: ReadonlyArray<FormSectionSpec> = [
  {
    title: "基本情况",
    fields: [
      { key: "courtKind", label: "案件类型", kind: "select", options: COURT_KIND_OPTIONS },
      { key: "claimAmount", label: "诉讼标的额", kind: "money", required: true },
      { key: "courtReduction", label: "减半情形", kind: "select", options: COURT_REDUCTION_OPTIONS }
    ]
  }
]

const describeStep = ({ range, base, rate, cents }: CourtFeeStep): string => {
  if (rate === 0) return `${range}：每件 ${formatCnyCents(cents)}`
  // By way of the thousandth: 0.009 × 100 would print as 0.8999999999999999.
  const percent = Math.round(rate * 1000) / 10
  return `${range}：${formatCnyCents(base)} × ${percent}% = ${formatCnyCents(cents)}`
}

const calculate = (form: CourtForm): CalculationOutcome =>
  calculateScene(() => {
    const isLabor = form.courtKind === "labor"
    const fee = isLabor ? laborDisputeFee() : propertyCaseFee(parseCnyToCents(form.claimAmount))
    const steps = fee.steps.map(describeStep)
    let total = fee.totalCents
    if (form.courtReduction !== "none") {
      total = halve(fee.totalCents)
      const reason = form.courtReduction === "simple" ? "简易程序" : "调解或撤诉"
      steps.push(`${reason}减半：${formatCnyCents(fee.totalCents)} ÷ 2 = ${formatCnyCents(total)}`)
    }
    return {
      primary: formatCnyCents(total),
      summary: isLabor ? "劳动争议案件" : `财产案件/标的额${form.claimAmount.trim()}`,
      steps,
      legalBasis: [COURT_FEE_AUTHORITY.legalBasis],
      parameterVersion: `国家统一交纳标准 · 核对日期 ${COURT_FEE_AUTHORITY.checkedOn}`
    }
  })

export const courtFeeScene: CalculatorSceneDefinition<CourtForm> = {
  defaultForm: DEFAULT_COURT_FORM,
  formSections: () => SECTIONS,
  visibleFields: (form) =>
    form.courtKind === "property"
      ? ["courtKind", "claimAmount", "courtReduction"]
      : ["courtKind", "courtReduction"],
  fieldHints: () => ({}),
  calculate,
  resultLabel: () => "诉讼费"
}
