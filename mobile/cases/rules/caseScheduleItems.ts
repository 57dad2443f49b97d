import { dayNumber } from "../../theme/time/calendarDate"
import { WORKBENCH_URGENT_DEADLINE_DAYS } from "../../workbench/rules/toDo"
import { compareByDate, type WorkbenchItem } from "../../workbench/rules/workbenchItems"

export interface CaseSchedule {
  /** Items that are late, and deadlines and hearings within days. */
  readonly urgent: ReadonlyArray<WorkbenchItem>
  readonly upcoming: ReadonlyArray<WorkbenchItem>
  readonly undated: ReadonlyArray<WorkbenchItem>
}

const PRESSING = new Set(["期限", "开庭"])

/** All that is open in one case. */
export const partitionCaseScheduleItems = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string
): CaseSchedule => {
  const now = dayNumber(today)
  const isUrgent = ({ date, tag }: WorkbenchItem) => {
    const left = dayNumber(date!) - now
    return left < 0 || (left <= WORKBENCH_URGENT_DEADLINE_DAYS && PRESSING.has(tag))
  }
  const sorted = items.toSorted(compareByDate)
  const dated = sorted.filter(({ date }) => date !== null)
  return {
    urgent: dated.filter(isUrgent),
    upcoming: dated.filter((item) => !isUrgent(item)),
    undated: sorted.filter(({ date }) => date === null)
  }
}
