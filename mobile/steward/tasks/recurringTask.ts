import type { VeskoraAssistantRecurringTask } from "@quarnix/contracts/product/assistantSnapshot"
import { dayLabel, localDateKey, writtenDate } from "../../theme/time/calendarDate"
import { recurringFrequencyLabel } from "../rules/labels"
import { joined } from "../rules/payload"

interface ComputersDay {
  /** As the computer says, whose clock runs the task; null once that day is past. */
  readonly today: string | null
  readonly now: number
}

/** "08:30" of "2026-12-14T08:30". A start that is only a date has no hour to show. */
const hourOf = (startsAt: string) => (startsAt.length >= 16 ? startsAt.slice(11, 16) : null)

const nextOf = (nextDate: string, { now, today }: ComputersDay): string => {
  if (nextDate === today) return "今天"
  const day = writtenDate(nextDate)
  return day === null ? nextDate : dayLabel(day, localDateKey(new Date(now)))
}

/** How often, by whom, where and when next. */
export const recurringTaskMeta = (task: VeskoraAssistantRecurringTask, day: ComputersDay): string => {
  const { executionMode, frequency, nextDate, projectTitle, scope, startsAt, status } = task
  return joined([
    joined([recurringFrequencyLabel(frequency), hourOf(startsAt)], " "),
    executionMode === "agent" ? "自动执行" : "仅提醒",
    (scope === "case" && projectTitle) || "全局",
    status === "active" && nextDate ? `下次 ${nextOf(nextDate, day)}` : null
  ])
}
