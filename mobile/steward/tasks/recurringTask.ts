import type { VeskoraAssistantRecurringTask } from "@quarnix/contracts/product/assistantSnapshot"
import { dayLabel, localDateKey, writtenDate } from "../../theme/time/calendarDate"
import { hourOf } from "../rules/assistantTime"
import { executionLabel, recurringFrequencyLabel } from "../rules/labels"
import { joined } from "../rules/payload"

interface ComputersDay {
  /** Today's date as the computer gave it, since the task runs by the computer's clock. Null once that day is over. */
  readonly today: string | null
  readonly now: number
}

const nextOf = (nextDate: string, { now, today }: ComputersDay): string => {
  if (nextDate === today) return "今天"
  const day = writtenDate(nextDate)
  return day === null ? nextDate : dayLabel(day, localDateKey(new Date(now)))
}

/** The details of a recurring task in one line: how often it runs, whether by itself, for which case, and when next. */
export const recurringTaskMeta = (task: VeskoraAssistantRecurringTask, day: ComputersDay): string => {
  const { executionMode, frequency, nextDate, projectTitle, scope, startsAt, status } = task
  return joined([
    joined([recurringFrequencyLabel(frequency) ?? "定时", hourOf(startsAt)], " "),
    executionLabel(executionMode),
    (scope === "case" && projectTitle) || "全局",
    status === "active" && nextDate ? `下次 ${nextOf(nextDate, day)}` : null
  ])
}
