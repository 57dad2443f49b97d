import { minutesAfterMidnight } from "../../theme/time/clockTime"
import { compareWithinDay, itemsOfDay, type WorkbenchItem } from "./workbenchItems"

// What a day holds, and what comes next in it.

export const workbenchDayScheduleItems = (
  items: ReadonlyArray<WorkbenchItem>,
  date: string
): ReadonlyArray<WorkbenchItem> => itemsOfDay(items, date).toSorted(compareWithinDay)

/** Where the lawyer has to be on a day, or has been. Deadlines stand among what is to be done. */
export const isAppointment = ({ eventKind }: WorkbenchItem): boolean =>
  eventKind !== null && eventKind !== "deadline"

/** What else a page tells of today. What is due today must not be missed because older matters push it out of its few rows. */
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

/** The next one today that has a time and has not begun. */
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
