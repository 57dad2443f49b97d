import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { addDays, localDateKey, slashedDay } from "../theme/time/calendarDate"
import { relativeTime } from "../theme/time/relativeTime"

/**
 * What a conversation needs or does, as lists show it.
 * - unheard: its agent was at work when its computer was last there
 * - broken: its agent was stopped, and what it wrote last is not the whole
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
 * What it waits for and its case, then since when and on which computer. Several cases may have a conversation of one name.
 * Of a long case the end is cut, never what follows it.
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

/** As the list of one case says it. */
const caseConversationStatusText = (status: ThreadListV2Status): string => CASE_STATUS[status]

/** The same, with the step that is under way, or with the reason of a failure. Nothing is done while something waits to be sent. */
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
  // A clock that is ahead does not make a conversation old, nor does a time that cannot be read.
  if (day === today || !(Date.parse(at) < now)) return relativeTime(at, now)
  if (day === addDays(today, -1)) return "昨天"
  return slashedDay(day, today)
}
