import { type CalendarDate, localDateKey } from "../../theme/time/calendarDate"
import { HOLIDAY_YEARS } from "../../theme/time/holidays"
import { sceneError } from "../calculateScene"
import { countCalendarDays } from "../rules/calendarDays"
import { DEADLINE_PRESETS, listDeadlinePresets } from "../rules/deadlinePresets"
import { calculateDeadline, type DeadlineResult, uncoveredYearWarning, unitWord } from "../rules/deadlines"
import type {
  CalculationOutcome,
  CalculationResult,
  CalculatorSceneDefinition,
  FieldHints,
  FieldOption,
  FormSectionSpec
} from "../scene"
import { withWarnings } from "../warnings"

type DeadlineForm = {
  readonly dateKind: "preset" | "days"
  readonly deadlineBase: string
  readonly deadlineEnd: string
  readonly includeDateStart: boolean
  readonly includeDateEnd: boolean
  readonly deadlinePreset: string
  /** The day that counts as today. If it is missing, the device's date does. */
  readonly today?: CalendarDate
}

export const DEFAULT_DEADLINE_FORM: DeadlineForm = {
  dateKind: "preset",
  deadlineBase: "",
  deadlineEnd: "",
  includeDateStart: false,
  includeDateEnd: true,
  deadlinePreset: "judgmentAppeal"
}

const DATE_KIND_OPTIONS: ReadonlyArray<FieldOption> = [
  { value: "preset", label: "常用期限届满日" },
  { value: "days", label: "日期天数" }
]

/** Periods whose end the law fixes; a day named by the court needs no calculator. */
const DEADLINE_OPTIONS = listDeadlinePresets({ includeSpecified: false })

const PRESET_OPTIONS: ReadonlyArray<FieldOption> = DEADLINE_OPTIONS.map(({ id, label }) => ({
  value: id,
  label
}))

const HOLIDAY_SOURCES = HOLIDAY_YEARS.map(({ year, source }) => `${year} 年${source}`).join("、")

const baseDateLabel = (form: DeadlineForm): string => (form.dateKind === "days" ? "起始日期" : "基准日")

const formSections = (form: DeadlineForm): ReadonlyArray<FormSectionSpec> => [
  {
    title: "基本情况",
    fields: [
      { key: "dateKind", label: "计算方式", kind: "select", options: DATE_KIND_OPTIONS },
      { key: "deadlinePreset", label: "期限类型", kind: "select", options: PRESET_OPTIONS },
      { key: "deadlineBase", label: baseDateLabel(form), kind: "date", required: true },
      { key: "deadlineEnd", label: "结束日期", kind: "date", required: true }
    ]
  },
  {
    title: "计入规则",
    fields: [
      { key: "includeDateStart", label: "计入起始日", kind: "switch" },
      { key: "includeDateEnd", label: "计入结束日", kind: "switch" }
    ]
  }
]

/** All periods are those of civil cases. In criminal cases these are shorter (《刑事诉讼法》第 230 条). */
const CRIMINAL_APPEALS: ReadonlyMap<string, string> = new Map([
  ["judgmentAppeal", "；刑事判决的上诉期为 10 日"],
  ["rulingAppeal", "；刑事裁定的上诉期为 5 日"]
])

/** Names the event under the date field, because a period that is counted from the wrong event ends on the wrong day. */
const fieldHints = ({ dateKind, deadlinePreset }: DeadlineForm): FieldHints => {
  const event = dateKind === "days" ? undefined : DEADLINE_PRESETS[deadlinePreset]?.baseEvent
  const criminal = CRIMINAL_APPEALS.get(deadlinePreset) ?? ""
  return event === undefined ? {} : { deadlineBase: { text: event + criminal, tone: "info" } }
}

const describeDays = (form: DeadlineForm): CalculationResult => {
  const { deadlineBase: start, deadlineEnd: end } = form
  const count = countCalendarDays({
    start,
    end,
    includeStart: form.includeDateStart,
    includeEnd: form.includeDateEnd
  })
  return {
    primary: count.result,
    summary: `${start}至${end}/${count.result}`,
    steps: [count.formula],
    legalBasis: ["不适用；仅计算两个日期之间的日历天数"],
    parameterVersion: "本地 UTC 日历日计算 · 不使用节假日表"
  }
}

const describeDeadline = (deadline: DeadlineResult): CalculationResult => {
  const { baseDate, date, rawDate, rolledOver } = deadline
  return {
    primary: date,
    summary: `${deadline.label}/${baseDate}起算${rolledOver ? "（已顺延）" : ""}`,
    steps: [
      `基准日 ${baseDate} + ${deadline.length} ${unitWord(deadline.unit)} = ${rawDate}`,
      ...(rolledOver ? [`${deadline.rolloverReason}，顺延至 ${date}`] : []),
      deadline.note
    ],
    legalBasis: [deadline.legalBasis],
    parameterVersion: `法规条文核对日期 2026-08-30 · 节假日表：${HOLIDAY_SOURCES}`,
    ...withWarnings(uncoveredYearWarning(deadline))
  }
}

type DetailedDeadlineOutcome =
  | {
      readonly ok: true
      readonly result: CalculationResult
      /** Null when only days were counted. */
      readonly deadlineResult: DeadlineResult | null
    }
  | { readonly ok: false; readonly error: string }

/** The calculation with the whole deadline record, for callers that also remind or tell what is overdue. */
export const calculateWithDetail = (form: DeadlineForm): DetailedDeadlineOutcome => {
  try {
    if (form.dateKind === "days") return { ok: true, result: describeDays(form), deadlineResult: null }
    const today = form.today ?? localDateKey(new Date())
    const deadlineResult = calculateDeadline(form.deadlineBase, form.deadlinePreset, { today })
    return { ok: true, result: describeDeadline(deadlineResult), deadlineResult }
  } catch (failure) {
    return { ok: false, error: sceneError(failure) }
  }
}

const calculate = (form: DeadlineForm): CalculationOutcome => {
  const outcome = calculateWithDetail(form)
  return outcome.ok ? { ok: true, result: outcome.result } : outcome
}

export const deadlineScene: CalculatorSceneDefinition<DeadlineForm> = {
  defaultForm: DEFAULT_DEADLINE_FORM,
  formSections,
  visibleFields: (form) =>
    form.dateKind === "days"
      ? ["dateKind", "deadlineBase", "deadlineEnd", "includeDateStart", "includeDateEnd"]
      : ["dateKind", "deadlineBase", "deadlinePreset"],
  fieldHints,
  calculate,
  resultLabel: ({ dateKind }) => (dateKind === "days" ? "相隔天数" : "届满日")
}
