import type { VeskoraAssistantRecurringTask } from "@quarnix/contracts/product/assistantSnapshot"
import { writtenDay } from "../rules/assistantTime"
import { recurringFrequencyLabel } from "../rules/labels"
import { joined } from "../rules/payload"

/** "08:30" of "2026-12-14T08:30". A start that is only a date has no hour to show. */
const hourOf = (startsAt: string) => (startsAt.length >= 16 ? startsAt.slice(11, 16) : null)

const nextOf = (nextDate: string, today: string | null): string => {
  if (nextDate === today) return "今天"
  const day = writtenDay(nextDate)
  return day === null ? nextDate : `${day.month}月${day.day}日`
}

/**
 * How often, by whom, where and when next. Today is the computer's, whose clock runs the task; null once that day is past.
 */
export const recurringTaskMeta = (task: VeskoraAssistantRecurringTask, today: string | null): string => {
  const { executionMode, frequency, nextDate, projectTitle, scope, startsAt, status } = task
  return joined([
    joined([recurringFrequencyLabel(frequency), hourOf(startsAt)], " "),
    executionMode === "agent" ? "自动执行" : "仅提醒",
    (scope === "case" && projectTitle) || "全局",
    status === "active" && nextDate ? `下次 ${nextOf(nextDate, today)}` : null
  ])
}
