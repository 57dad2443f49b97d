import { fieldsOf } from "@quarnix/shared/jsonFields"
import {
  dayLabel,
  dayNumber,
  localDateKey,
  localDayNumber,
  weekdayLabel,
  writtenDate
} from "../../../theme/time/calendarDate"
import { localTimeKey } from "../../../theme/time/clockTime"
import {
  formatAssistantDate,
  formatAssistantDateTime,
  parseAssistantTime,
  type WrittenDay,
  writtenDay
} from "../assistantTime"
import type { CardDetails, CardKind, CardReading, ReceiptTile } from "../cardView"
import { recurringFrequencyLabel } from "../labels"
import { joined, numberOf, textOf, textsOf } from "../payload"
import { doneTile, row, rowsBody } from "../rows"

// What has its day: hearings, deadlines, and what is done again and again.

const dayTile = ({ day, month }: WrittenDay, tone: ReceiptTile["tone"]): ReceiptTile => ({
  unit: `${month}月`,
  value: `${day}`,
  tone
})

/** From so few days on, a deadline is red. */
const URGENT_DAYS = 2

const dueDetails = (dueDate: string, now: number): Partial<CardDetails> => {
  const due = writtenDate(dueDate)
  if (due === null) return {}
  const days = dayNumber(due) - localDayNumber(now)
  const left = days >= 0 ? `还有 ${days} 天` : `已过 ${-days} 天`
  return {
    figure: { value: dayLabel(due, localDateKey(new Date(now))), sub: joined([weekdayLabel(due), left]) },
    receiptTile: dayTile(writtenDay(due)!, days <= URGENT_DAYS ? "redline" : "blue")
  }
}

const readDeadline = ({ headline, now, payload }: CardReading) => {
  const dueDate = textOf(payload["dueDate"])
  return {
    title: textOf(headline, payload["title"]),
    body: rowsBody([
      ...row(textOf(payload["triggerLabel"]), formatAssistantDate(textOf(payload["triggerDate"]), now)),
      ...row("期限", textOf(payload["periodLabel"])),
      ...row("届满", formatAssistantDate(dueDate, now))
    ]),
    note: textOf(payload["rolloverNote"], payload["legalBasis"]) || null,
    ...dueDetails(dueDate, now)
  }
}

const timeRows = (operation: string, from: string, to: string) => {
  const before = row("原定", from, { struck: true })
  if (operation === "cancel") return before
  return operation === "reschedule" ? [...before, ...row("改到", to)] : row("时间", to)
}

/** What the button says, also when the lawyer is already taken then. */
const confirmLabel = (operation: string, isTaken: boolean): string => {
  if (operation === "cancel") return "确认取消"
  const verb = operation === "create" ? "加入" : "改期"
  if (isTaken) return `仍然${verb}`
  return operation === "create" ? "加入日程" : "确认改期"
}

const readSchedule = ({ headline, now, payload }: CardReading): Partial<CardDetails> => {
  const operation = textOf(payload["op"])
  const from = textOf(fieldsOf(payload["from"])["startsAt"])
  const to = textOf(fieldsOf(payload["to"])["startsAt"])
  const conflicts = textsOf(payload["conflicts"])
  const isTaken = conflicts.length > 0
  const day = writtenDay(to)
  return {
    title: textOf(headline, payload["title"]),
    body: rowsBody([
      ...timeRows(operation, formatAssistantDateTime(from, now), formatAssistantDateTime(to, now)),
      ...row("地点", textOf(payload["location"]))
    ]),
    primaryLabel: confirmLabel(operation, isTaken),
    ...(isTaken && { note: `和${conflicts.join("、")}冲突`, noteTone: "danger", badgeTone: "danger" }),
    receiptTile: day === null ? doneTile("日程", "blue") : dayTile(day, isTaken ? "redline" : "blue")
  }
}

const readRoutine = ({ headline, now, payload }: CardReading) => {
  const hours = numberOf(payload["intervalHours"]) || null
  return {
    title: textOf(headline, payload["title"]),
    body: rowsBody([
      ...row("多久查一次", hours === null ? "" : `每 ${hours} 小时`),
      ...row("跟进到", formatAssistantDate(textOf(payload["endsOn"]), now))
    ]),
    note: textOf(payload["instruction"]) || null,
    receiptTile: { unit: "跟进", value: hours === null ? "✓" : `${hours}h`, tone: "blue" } as const
  }
}

const readAutomation = ({ now, payload }: CardReading) => {
  const unit = recurringFrequencyLabel(textOf(payload["frequency"])) || "定时"
  const startsAt = textOf(payload["startsAt"])
  const start = parseAssistantTime(startsAt)
  return {
    body: rowsBody([
      ...row("频率", unit),
      ...row("开始时间", formatAssistantDateTime(startsAt, now)),
      ...row("执行方式", payload["executionMode"] === "agent" ? "助理自动执行" : "仅提醒")
    ]),
    note: textOf(payload["agentInstruction"], payload["note"]) || null,
    receiptTile: { unit, value: start === null ? "定时" : localTimeKey(start), tone: "blue" } as const
  }
}

export const DATE_KINDS = {
  schedule_change: { title: "日程变更", tone: "signal", read: readSchedule },
  deadline_add: { title: "期限推算", approve: "加入期限", tone: "signal", read: readDeadline },
  routine_add: { title: "跟进", approve: "开始跟进", tone: "signal", read: readRoutine },
  automation_add: { title: "定时任务", approve: "开启定时任务", read: readAutomation }
} as const satisfies Readonly<Record<string, CardKind>>
