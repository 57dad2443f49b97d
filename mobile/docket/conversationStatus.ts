import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { addDays, localDateKey, slashedDay } from "../theme/time/calendarDate"
import { relativeTime } from "../theme/time/relativeTime"

/**
 * What a conversation needs or does, as lists show it.
 * - unheard: its agent was working when the phone last heard from the computer, which is out of reach now
 * - broken: its agent stopped before the last reply was complete
 */
export type ThreadListV2Status = "approval" | "input" | "working" | "unheard" | "failed" | "broken" | "ready"

export const resolveConversationStatus = ({
  hasPendingApprovals,
  hasPendingUserInput,
  isOutOfReach,
  latestTurn,
  session
}: ScopedThreadShell): ThreadListV2Status => {
  if (hasPendingApprovals) return "approval"
  if (hasPendingUserInput) return "input"
  if (session?.status === "running" || session?.status === "starting") {
    return isOutOfReach ? "unheard" : "working"
  }
  if (session?.status === "error") return "failed"
  return latestTurn?.state === "interrupted" || latestTurn?.state === "error" ? "broken" : "ready"
}

export const CONVERSATION_STATUS_LABEL: Readonly<Record<ThreadListV2Status, string | null>> = {
  approval: "等你处理",
  input: "等你处理",
  working: "运行中",
  unheard: null,
  failed: "失败",
  broken: "没有写完",
  ready: null
}

/** When the user last said something, else when anything last happened. */
export const activityTime = ({ createdAt, latestUserMessageAt, updatedAt }: ScopedThreadShell): string =>
  latestUserMessageAt ?? updatedAt ?? createdAt

/** What stands before a conversation in the list. */
export type ConversationRowMarker = "spinner" | "attention-dot" | "failed" | null

const MARKERS: Readonly<Record<ThreadListV2Status, ConversationRowMarker>> = {
  approval: "attention-dot",
  input: "attention-dot",
  working: "spinner",
  unheard: null,
  failed: "failed",
  broken: null,
  ready: null
}

export const conversationRowMarker = (status: ThreadListV2Status): ConversationRowMarker => MARKERS[status]

/**
 * The line below a conversation's name, such as "等你处理 · 张某案" and " · 5分钟前 · 电脑1". A narrow row cuts the end of
 * `lead`, never `rest`.
 */
export const conversationRowSubline = ({
  environmentLabel,
  projectTitle,
  status,
  timeLabel
}: {
  readonly status: ThreadListV2Status
  readonly projectTitle?: string | null | undefined
  readonly timeLabel: string
  readonly environmentLabel?: string | null | undefined
}): readonly [lead: string, rest: string] => {
  const lead = [CONVERSATION_STATUS_LABEL[status], projectTitle].filter(Boolean).join(" · ")
  const rest = environmentLabel ? `${timeLabel} · ${environmentLabel}` : timeLabel
  return [lead, lead === "" ? rest : ` · ${rest}`]
}

const CASE_STATUS: Readonly<Record<ThreadListV2Status, string>> = {
  approval: "等你确认",
  input: "等你确认",
  working: "正在写",
  unheard: "电脑离线前还在写",
  failed: "失败",
  broken: "已停止，没有写完",
  ready: "已完成"
}

/** The status in the list of one case's conversations. */
const caseConversationStatusText = (status: ThreadListV2Status): string => CASE_STATUS[status]

/**
 * The status, or the step that the agent is at, or the reason of a failure. While messages wait in the queue, it is "待发送"
 * and not "已完成".
 */
export const caseConversationSummary = (thread: ScopedThreadShell, hasQueuedMessages: boolean): string => {
  const status = resolveConversationStatus(thread)
  const isAtRest = status === "ready" || status === "broken"
  const text = isAtRest && hasQueuedMessages ? "待发送" : caseConversationStatusText(status)
  if (status === "failed") return userFacingErrorText(thread.session?.lastError, text)
  return (status === "working" && thread.planProgress?.step) || text
}

/** How long ago, or the date for what was before today in the phone's time zone. */
export const formatCaseThreadTime = (at: string, now: number): string => {
  const [day, today] = [localDateKey(new Date(at)), localDateKey(new Date(now))]
  // A time in the future, from a computer whose clock is ahead, and an unreadable one are "刚刚", and not a date.
  if (day === today || !(Date.parse(at) < now)) return relativeTime(at, now)
  if (day === addDays(today, -1)) return "昨天"
  return slashedDay(day, today)
}
