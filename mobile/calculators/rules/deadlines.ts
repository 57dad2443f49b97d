import { type CalendarDate, dayNumber, addDays, plusMonths, yearOf } from "../../theme/time/calendarDate"
import { coveredYears, describeNonWorkday, isStatutoryWorkday } from "../../theme/time/holidays"
import { CalculatorInputError } from "../sceneInput"
import {
  DEADLINE_PRESETS,
  type DeadlineCategory,
  type DeadlinePreset,
  type DeadlineUnit
} from "./deadlinePresets"
import { readDate } from "./readDate"

const DAY_MINUTES = 1440

/** Minutes before the deadline. */
const STANDARD_REMINDER_OFFSETS: ReadonlyArray<number> = [7, 3, 1, 0].map((days) => days * DAY_MINUTES)
const RENEWAL_REMINDER_OFFSETS: ReadonlyArray<number> = [30, 7, 1, 0].map((days) => days * DAY_MINUTES)

const ROLLOVER_NOTE = `期间届满的最后一日是法定休假日（含周末公休日与法定节假日，调休上班日按工作日计）的，顺延至其后第一个工作日；法定节假日表目前只含 ${coveredYears().join("、")} 年，其他年份仅按周末顺延。起算点与具体期限请结合送达及法院通知核对。`

const RENEWAL_NOTE =
  "查封、扣押、冻结期限届满未续行的，效力消灭；期满日是法定休假日的，也不顺延。起算点与具体期限请结合法律文书核对。"

/** Far longer than any holiday; beyond it the calendar itself must be wrong. */
const ROLLOVER_LIMIT_DAYS = 30

export interface DeadlineResult {
  readonly date: CalendarDate
  /** The last day of the period before it moved off a rest day. */
  readonly rawDate: CalendarDate
  readonly baseDate: CalendarDate
  readonly firstDay: CalendarDate
  readonly rolledOver: boolean
  readonly rolloverReason: string | null
  readonly label: string
  readonly note: string
  readonly legalBasis: string
  readonly mode: DeadlinePreset["mode"]
  readonly category: DeadlineCategory
  /** False when the deadline rests on weekends alone, because the year's holidays are not known. */
  readonly holidayTableCovered: boolean
  readonly overdueDays: number | null
  readonly reminderOffsets: ReadonlyArray<number>
  readonly limitationNote: string
  readonly hint: string
  readonly baseEvent: string
  readonly length: number | null
  readonly unit: DeadlineUnit | null
}

const parseDateKey = (text: string): CalendarDate =>
  readDate(text, { malformed: "请选择基准日", unreal: "基准日无效" })

const requireCount = (count: number, message: string): void => {
  if (!Number.isInteger(count) || count < 0) throw new CalculatorInputError(message)
}

export const addMonths = (date: string, months: number): CalendarDate => {
  requireCount(months, "月数无效")
  return plusMonths(parseDateKey(date), months)
}

/** The period is counted from the day after the event, so that the base date plus the length is its last day. */
const lastDayOfPeriod = (
  baseDate: CalendarDate,
  { length = Number.NaN, unit }: DeadlinePreset
): CalendarDate => {
  requireCount(length, "期限无效")
  switch (unit) {
    case "day":
      return addDays(baseDate, length)
    case "month":
      return plusMonths(baseDate, length)
    default:
      return plusMonths(baseDate, length * 12)
  }
}

const nextWorkday = (date: CalendarDate): CalendarDate => {
  for (let days = 0; days <= ROLLOVER_LIMIT_DAYS; days++) {
    const candidate = addDays(date, days)
    if (isStatutoryWorkday(candidate)) return candidate
  }
  throw new CalculatorInputError("顺延超出范围")
}

const reminderOffsets = ({ category, reminderPreset }: DeadlinePreset): ReadonlyArray<number> => {
  if (category === "limit") return []
  return [...(reminderPreset === "renewal" ? RENEWAL_REMINDER_OFFSETS : STANDARD_REMINDER_OFFSETS)]
}

export const calculateDeadline = (
  baseDateText: string,
  presetId: string,
  options: { readonly rollover?: boolean; readonly today?: string } = {}
): DeadlineResult => {
  const preset = Object.hasOwn(DEADLINE_PRESETS, presetId) ? DEADLINE_PRESETS[presetId] : undefined
  if (preset === undefined) throw new CalculatorInputError("请选择期限类型")
  const baseDate = parseDateKey(baseDateText)
  const calculated = preset.mode === "calculated"
  const mayRollOver = calculated && preset.reminderPreset !== "renewal"

  const rawDate = calculated ? lastDayOfPeriod(baseDate, preset) : baseDate
  const date = mayRollOver && options.rollover !== false ? nextWorkday(rawDate) : rawDate
  const rolledOver = date !== rawDate
  const overdueDays =
    options.today === undefined ? 0 : dayNumber(parseDateKey(options.today)) - dayNumber(date)

  return {
    date,
    rawDate,
    baseDate,
    firstDay: calculated ? addDays(baseDate, 1) : baseDate,
    rolledOver,
    rolloverReason: rolledOver ? `${rawDate} 为${describeNonWorkday(rawDate)}` : null,
    label: preset.label,
    note: [preset.hint, calculated ? (mayRollOver ? ROLLOVER_NOTE : RENEWAL_NOTE) : ""]
      .filter((text) => text !== "")
      .join("。"),
    legalBasis: [preset.legalBasis, mayRollOver ? preset.rolloverBasis : ""]
      .filter((text) => text !== "")
      .join("；"),
    mode: preset.mode,
    category: preset.category,
    // A deadline that moved into another year also rests on that year's holidays.
    holidayTableCovered: !mayRollOver || [rawDate, date].every((day) => coveredYears().includes(yearOf(day))),
    overdueDays: overdueDays > 0 ? overdueDays : null,
    reminderOffsets: reminderOffsets(preset),
    limitationNote: preset.limitationNote,
    hint: preset.hint,
    baseEvent: preset.baseEvent,
    length: preset.length ?? null,
    unit: preset.unit ?? null
  }
}

/** Warns when the year's holidays are unknown: a weekend day may turn out to be a workday, and the period then ends on it. */
export const uncoveredYearWarning = (deadline: DeadlineResult): string | null => {
  if (deadline.holidayTableCovered) return null
  const weekend: Array<CalendarDate> = []
  for (let day = deadline.rawDate; day < deadline.date; day = addDays(day, 1)) weekend.push(day)
  const worked = weekend.length === 0 ? "" : `：${weekend.join("、")} 若为调休上班日，则当日届满`
  return `该年份法定节假日表未内置，仅按周末顺延，请核对${worked}`
}

export const unitWord = (unit: DeadlineUnit | null): string =>
  unit === "day" ? "日" : unit === "month" ? "个月" : "年"

const describeReminders = (offsets: ReadonlyArray<number>): string => {
  if (offsets.length === 0) return "无"
  const days = offsets.filter((offset) => offset > 0).map((offset) => `${offset / DAY_MINUTES} 天`)
  return `提前 ${days.join("、")}及当天`
}

/** Writes a whole deadline as text, one labelled line for each thing known about it. */
export const formatDeadlineFormula = (result: DeadlineResult): string => {
  const calculated = result.mode === "calculated"
  const lines: ReadonlyArray<readonly [label: string, content: string | null]> = [
    ["名目", result.label],
    ["起算日", `${result.baseDate}（${result.baseEvent}）`],
    ["规则", calculated ? `次日起算，${result.length} ${unitWord(result.unit)}` : null],
    ["原始届满", calculated ? result.rawDate : null],
    ["顺延", result.rolledOver ? `${result.rolloverReason}，顺延至 ${result.date}` : null],
    ["截止日", result.date],
    ["依据", result.legalBasis],
    ["提醒", describeReminders(result.reminderOffsets)],
    ["时效说明", result.limitationNote || null],
    ["提示", uncoveredYearWarning(result)],
    ["提示", result.hint || null]
  ]
  return lines
    .filter(([, content]) => content !== null)
    .map(([label, content]) => `${label.padEnd(4, "\u3000")}：${content}`)
    .join("\n")
}
