import { type CalendarDate, dayLabel, dayNumber, weekdayLabel } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { itemsOfDay, type WorkbenchItem } from "./workbenchItems"

/** From the most urgent on. */
export const WORKBENCH_TONE_ORDER = ["red", "orange", "blue", "violet", "gray"] as const
export type WorkbenchTone = (typeof WORKBENCH_TONE_ORDER)[number]

const TONES: ReadonlyMap<string, WorkbenchTone> = new Map([
  ["开庭", "blue"],
  ["期限", "orange"],
  ["会见", "violet"]
])

/** A past event without a box to tick is simply over, unless it is a deadline. */
export const isItemOverdue = (
  { completed, date, eventKind, showCheckbox }: WorkbenchItem,
  today: string
): boolean => !completed && date !== null && date < today && (showCheckbox || eventKind === "deadline")

export const itemTone = (item: WorkbenchItem, today: string): WorkbenchTone =>
  isItemOverdue(item, today) ? "red" : (TONES.get(item.tag) ?? "gray")

const MOST_DOTS = 3

const NO_TONES: ReadonlyArray<WorkbenchTone> = []

/** What is open on each day, in the order of urgency. */
export const dotsByDay = (
  items: ReadonlyArray<WorkbenchItem>,
  today: CalendarDate
): ((day: CalendarDate) => ReadonlyArray<WorkbenchTone>) => {
  const tones = new Map<CalendarDate, Set<WorkbenchTone>>()
  // Items of several days. They may last for years, of which a month is shown, so their days are looked up one by one.
  const long: Array<WorkbenchItem> = []
  for (const item of items) {
    if (item.completed || item.date === null) continue
    if (item.severalDays !== null) long.push(item)
    else {
      const ofDay = tones.get(item.date)
      if (ofDay === undefined) tones.set(item.date, new Set([itemTone(item, today)]))
      else ofDay.add(itemTone(item, today))
    }
  }
  return (day) => {
    const ofDay = new Set(itemsOfDay(long, day).map((item) => itemTone(item, today)))
    for (const tone of tones.get(day) ?? []) ofDay.add(tone)
    return ofDay.size === 0
      ? NO_TONES
      : WORKBENCH_TONE_ORDER.filter((tone) => ofDay.has(tone)).slice(0, MOST_DOTS)
  }
}

export interface WorkbenchDueLabel {
  readonly text: string
  readonly isRed: boolean
  readonly icon: "alarm" | "hourglass" | null
}

/** When it is due, in as few characters as a lawyer needs. */
export const workbenchDueLabel = (
  { completed, date, startTime }: WorkbenchItem,
  today: CalendarDate
): WorkbenchDueLabel | null => {
  if (date === null) return null
  const left = dayNumber(date) - dayNumber(today)
  if (left < 0) return { text: `逾期 ${-left} 天`, isRed: !completed, icon: "alarm" }
  if (left === 1) return { text: "明天", isRed: false, icon: "hourglass" }
  if (left === 0) {
    const hour = startTime === null ? "" : ` ${clockLabel(startTime)}`
    return { text: `今天${hour}`, isRed: false, icon: null }
  }
  return { text: left <= 6 ? weekdayLabel(date) : dayLabel(date, today), isRed: false, icon: null }
}
