import type { RichTone } from "../../../markdown/cards/tones"

// What computers say is read leniently: a word that this version does not know never fails a screen.

const oneOf =
  <Value extends string>(values: ReadonlyArray<Value>, otherwise: Value) =>
  (text: string | null | undefined): Value =>
    values.find((value) => value === text) ?? otherwise

const STATUSES = ["analyzing", "awaiting_confirm", "reviewing", "completed", "failed"] as const
export const normalizeStatus = oneOf(STATUSES, "failed")

export const STANCE_OPTIONS = [
  { value: "neutral", label: "中立" },
  { value: "party_a", label: "甲方侧" },
  { value: "party_b", label: "乙方侧" }
] as const
export type ReviewStance = (typeof STANCE_OPTIONS)[number]["value"]

export const SCALE_OPTIONS = [
  { value: "lenient", label: "宽松" },
  { value: "standard", label: "标准" },
  { value: "strict", label: "严格" }
] as const
export type ReviewScale = (typeof SCALE_OPTIONS)[number]["value"]

const valuesOf = <Value>(options: ReadonlyArray<{ readonly value: Value }>) =>
  options.map(({ value }) => value)

export const normalizeStance = oneOf<ReviewStance>(valuesOf(STANCE_OPTIONS), "neutral")
const normalizeScale = oneOf<ReviewScale>(valuesOf(SCALE_OPTIONS), "standard")
export const normalizeDecision = oneOf(["pending", "adopted", "rejected"], "pending")
const normalizeRiskLevel = oneOf(["high", "medium", "low"], "medium")

export const stanceLabel = (stance: string): string =>
  STANCE_OPTIONS.find(({ value }) => value === normalizeStance(stance))!.label

export const scaleLabel = (scale: string): string =>
  SCALE_OPTIONS.find(({ value }) => value === normalizeScale(scale))!.label

interface Band {
  readonly label: string
  readonly tone: RichTone
}

const RISK_LEVELS: Readonly<Record<ReturnType<typeof normalizeRiskLevel>, Band>> = {
  high: { label: "高", tone: "red" },
  medium: { label: "中", tone: "amber" },
  low: { label: "低", tone: "green" }
}

export const riskLevel = (level: string): Band => RISK_LEVELS[normalizeRiskLevel(level)]

/** The higher the score, the safer the contract. */
export const scoreBand = (score: number): Band => {
  if (score >= 80) return { label: "风险较低", tone: "green" }
  return score >= 60 ? { label: "风险中等", tone: "amber" } : { label: "风险较高", tone: "red" }
}

/** Whether the computer is working on the review, so that it has to be asked again soon. */
export const reviewPollingActive = (status: string): boolean =>
  ["analyzing", "reviewing"].includes(normalizeStatus(status))
