import { fieldsOf } from "@quarnix/shared/jsonFields"
import {
  type CalendarDate,
  chinaDateTimeKey,
  dayLabel,
  dayNumber,
  localDateKey,
  localDayNumber,
  weekdayLabel
} from "../../../theme/time/calendarDate"
import { localTimeKey } from "../../../theme/time/clockTime"
import { ALL_DAY } from "../../../workbench/rules/workbenchItems"
import {
  dayIn,
  formatAssistantDate,
  formatAssistantDateTime,
  hourOf,
  parseAssistantTime
} from "../assistantTime"
import type { CardDetails, CardKind, CardReading, ReceiptTile } from "../cardView"
import { executionLabel, labelIn, recurringFrequencyLabel } from "../labels"
import { conflictsIn, joined, numberOf, proseOf, textOf, wordsOf } from "../payload"
import { DONE_MARK, doneTile, row, rowsBody } from "../rows"

// Cards with dates: hearings, deadlines and recurring tasks. A date that the app can't read is shown as it stands,
// and is entered at the computer.

const dayTile = (date: CalendarDate, tone: ReceiptTile["tone"]): ReceiptTile => ({
  unit: `${Number(date.slice(5, 7))}月`,
  value: `${Number(date.slice(8))}`,
  tone
})

/** With this many days left, or fewer, a deadline is red. */
const URGENT_DAYS = 2

const dueDetails = (dueDate: string, now: number): Partial<CardDetails> => {
  const due = dayIn(dueDate)
  if (due === null) return { isUnclear: true }
  const days = dayNumber(due) - localDayNumber(now)
  const left = days >= 0 ? `还有 ${days} 天` : `已过 ${-days} 天`
  return {
    figure: { value: dayLabel(due, localDateKey(new Date(now))), sub: joined([weekdayLabel(due), left]) },
    receiptTile: dayTile(due, days <= URGENT_DAYS ? "redline" : "blue")
  }
}

const readDeadline = ({ now, payload }: CardReading) => {
  const dayOf = (name: string) => formatAssistantDate(wordsOf(payload[name]), now)
  const trigger = wordsOf(payload["triggerLabel"])
  const begins = dayOf("triggerDate")
  return {
    body: rowsBody([
      ...(begins === "" ? row("起算", trigger) : row(trigger || "起算", begins)),
      ...row("期限", wordsOf(payload["periodLabel"])),
      ...row("届满", dayOf("dueDate"))
    ]),
    note: wordsOf(payload["rolloverNote"], payload["legalBasis"]) || null,
    ...dueDetails(textOf(payload["dueDate"]), now)
  }
}

/** The labels of the main button. Those in `CONFIRM_TAKEN` are for a time at which the lawyer has another appointment. */
const CONFIRM: Readonly<Record<string, string>> = {
  create: "加入日程",
  reschedule: "确认改期",
  cancel: "确认取消"
}
const CONFIRM_TAKEN: Readonly<Record<string, string>> = {
  ...CONFIRM,
  create: "仍然加入",
  reschedule: "仍然改期"
}

/** Formats the time of an event. An event that lasts all day may be written as midnight. */
const whenOf = (startsAt: string, now: number): string => {
  const time = parseAssistantTime(startsAt)
  return time !== null && localTimeKey(time) === "00:00"
    ? `${formatAssistantDateTime(localDateKey(time), now)} ${ALL_DAY}`
    : formatAssistantDateTime(startsAt, now)
}

const timeRows = (operation: string, from: string, to: string) => {
  switch (operation) {
    case "create":
      return row("时间", to)
    case "reschedule":
      return [...row("原定", from, { struck: true }), ...row("改到", to)]
    case "cancel":
      return row("原定", from, { struck: true })
    default:
      return [...row("原定", from), ...row("时间", to)]
  }
}

/** Matches a time that is written with its zone, such as "2026-12-28T01:30:00.000Z". */
const WITH_ZONE = /(?:Z|[+-]\d\d:?\d\d)$/

/** The hour in China, also on a phone abroad. A time without a zone is that hour already. */
const inChina = (startsAt: string): string => {
  const time = WITH_ZONE.test(startsAt) ? parseAssistantTime(startsAt) : null
  return time === null ? startsAt : chinaDateTimeKey(time)
}

const readSchedule = ({ now, payload }: CardReading): Partial<CardDetails> => {
  const operation = textOf(payload["op"])
  const startOf = (side: unknown) => inChina(textOf(fieldsOf(side)["startsAt"], side))
  const [from, to] = [startOf(payload["from"]), startOf(payload["to"])]
  // A text that is no time is shown as it stands.
  const shown = (side: string, start: string) => whenOf(start, now) || wordsOf(payload[side])
  const conflicts = (conflictsIn(payload) ?? []).map(({ text }) => text)
  const isTaken = conflicts.length > 0
  const primaryLabel = labelIn(isTaken ? CONFIRM_TAKEN : CONFIRM, operation)
  const meant = operation === "cancel" ? from : to
  const time = parseAssistantTime(meant)
  return {
    body: rowsBody([
      ...timeRows(operation, shown("from", from), shown("to", to)),
      ...row("地点", wordsOf(payload["location"]))
    ]),
    when: whenOf(meant, now) || null,
    primaryLabel: primaryLabel ?? null,
    isUnclear: primaryLabel === undefined || time === null,
    ...(isTaken && { note: `和${conflicts.join("、")}冲突`, noteTone: "danger", badgeTone: "danger" }),
    receiptTile:
      time === null ? doneTile("日程", "blue") : dayTile(localDateKey(time), isTaken ? "redline" : "blue")
  }
}

const readRoutine = ({ now, payload }: CardReading) => {
  const { endsOn, intervalHours } = payload
  const hours = numberOf(intervalHours)
  const isUnclear = hours !== null && hours < 0
  return {
    body: rowsBody([
      ...row(
        "多久查一次",
        hours === null || isUnclear ? wordsOf(intervalHours) : hours > 0 ? `每 ${hours} 小时` : ""
      ),
      ...row("跟进到", formatAssistantDate(wordsOf(endsOn), now))
    ]),
    isUnclear,
    note: proseOf(payload["instruction"]) || null,
    receiptTile: {
      unit: "跟进",
      value: hours !== null && hours > 0 ? `${hours}h` : DONE_MARK,
      tone: "blue"
    } as const
  }
}

const readAutomation = ({ now, payload }: CardReading) => {
  const startsAt = wordsOf(payload["startsAt"])
  const frequency = wordsOf(payload["frequency"])
  const unit = frequency === "" ? "定时" : recurringFrequencyLabel(frequency)
  const mode = wordsOf(payload["executionMode"])
  const execution = mode === "agent" ? "助理自动执行" : executionLabel(mode)
  const begins = formatAssistantDateTime(startsAt, now)
  return {
    body: rowsBody([
      ...row("频率", unit ?? ""),
      ...row("开始时间", begins),
      ...row("执行方式", execution ?? "")
    ]),
    isUnclear:
      unit === null ||
      execution === null ||
      ((startsAt !== "" || frequency === "") && parseAssistantTime(startsAt) === null),
    when: begins === "" ? null : `${begins} 起`,
    note: proseOf(payload["agentInstruction"], payload["note"]) || null,
    receiptTile: { unit: unit ?? "定时", value: hourOf(startsAt) ?? "定时", tone: "blue" } as const
  }
}

export const DATE_KINDS = {
  schedule_change: { title: "日程变更", tone: "signal", read: readSchedule },
  deadline_add: { title: "期限推算", approve: "加入期限", tone: "signal", read: readDeadline },
  routine_add: { title: "跟进", approve: "开始跟进", tone: "signal", read: readRoutine },
  automation_add: { title: "定时任务", approve: "开启定时任务", read: readAutomation }
} as const satisfies Readonly<Record<string, CardKind>>
