import { minutesAfterMidnight } from "../../theme/time/clockTime"
import { compareWithinDay, itemsOfDay, type WorkbenchItem } from "./workbenchItems"

// What a day contains, and what comes next.

export const workbenchDayScheduleItems = (
  items: ReadonlyArray<WorkbenchItem>,
  date: string
): ReadonlyArray<WorkbenchItem> => itemsOfDay(items, date).toSorted(compareWithinDay)

/** Whether the lawyer has to attend an event. A deadline is listed among the to-dos instead. */
export const isAppointment = ({ eventKind }: WorkbenchItem): boolean =>
  eventKind !== null && eventKind !== "deadline"

/**
 * The items of a day that the page does not show elsewhere. Something due today must not be missed because older items fill the
 * page's few rows.
 */
export const othersOfDay = (
  ofDay: ReadonlyArray<WorkbenchItem>,
  shown: ReadonlyArray<WorkbenchItem | undefined>
): ReadonlyArray<WorkbenchItem> =>
  ofDay.filter((item) => !shown.includes(item) && (isAppointment(item) || !item.completed))

export interface WorkbenchNextEvent {
  readonly item: WorkbenchItem
  /** Minutes after midnight. */
  readonly startMinutes: number
  readonly remainingMinutes: number
  /** How much of the time from midnight to its start has passed, from 0 to 1. */
  readonly progress: number
}

/** The next event today that has a time and has not begun. */
export const findNextTodayEvent = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string,
  nowMinutes: number
): WorkbenchNextEvent | null => {
  const [next] = items
    .flatMap((item) => {
      const isOpen = !item.completed && item.date === today
      const startMinutes = isOpen && item.startTime !== null ? minutesAfterMidnight(item.startTime) : null
      return startMinutes !== null && startMinutes > nowMinutes ? [{ item, startMinutes }] : []
    })
    .toSorted((a, b) => a.startMinutes - b.startMinutes || compareWithinDay(a.item, b.item))
  if (next === undefined) return null
  const { startMinutes } = next
  return { ...next, remainingMinutes: startMinutes - nowMinutes, progress: nowMinutes / startMinutes }
}
