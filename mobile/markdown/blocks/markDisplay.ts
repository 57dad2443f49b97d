import { formatDateDisplay, localDateKey, monthDayLabel, yearOf } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import type { BlockMark } from "./blockMarks"
import { record } from "./fields"

export type BlockMarkTone = "success" | "warning" | "danger" | "neutral"

/** The result of checking a provision, such as "differs". Marks of other actions have none. */
const statusOf = (mark: BlockMark): unknown => record(mark.extra)?.status

export const blockMarkTone = (mark: BlockMark): BlockMarkTone => {
  switch (statusOf(mark)) {
    case "differs":
      return "warning"
    case "not_found":
      return "danger"
    case "unavailable":
      return "neutral"
    default:
      return "success"
  }
}

/** Whether a provision could not be checked for now, and may be checked again. */
export const isCitationCheckUnavailable = (mark: BlockMark): boolean => statusOf(mark) === "unavailable"

/** The official wording, where the agent's quotation differs from it. */
export const citationOfficialText = (mark: BlockMark): string | null => {
  const text = record(mark.extra)?.officialText
  return statusOf(mark) === "differs" && typeof text === "string" ? text.trim() || null : null
}

/** Only the time for today, the day and time for this year, and otherwise the date. Empty for what is no time. */
export const formatMarkTime = (at: string, now: Date): string => {
  const time = new Date(at)
  if (Number.isNaN(time.getTime())) return ""
  const [day, today] = [localDateKey(time), localDateKey(now)]
  if (yearOf(day) !== yearOf(today)) return formatDateDisplay(day)
  const clock = clockLabel(time)
  return day === today ? clock : `${monthDayLabel(day)} ${clock}`
}
