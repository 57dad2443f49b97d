import { type CalendarDate, dayLabel, weekdayLabel, withWeekday } from "../../theme/time/calendarDate"
import { isAppointment } from "./schedule"
import { itemsOfDay, type WorkbenchItem } from "./workbenchItems"

// The texts above the lists of the workbench, and those that replace an empty list.

export type WorkbenchCalendarMode = "week" | "month"

export interface HeaderTitle {
  readonly primary: string
  readonly secondary: string | null
}

/** A day in the two parts that headings set apart. */
export const headlineDate = (date: CalendarDate, today: CalendarDate) => ({
  monthDay: dayLabel(date, today),
  weekday: weekdayLabel(date)
})

/** A month on view is named by itself, a day with its weekday. */
export const workbenchHeaderTitle = (
  date: CalendarDate,
  today: CalendarDate,
  mode: WorkbenchCalendarMode
): HeaderTitle => {
  if (mode === "month") {
    return { primary: `${date.slice(0, 4)}年${Number(date.slice(5, 7))}月`, secondary: null }
  }
  const { monthDay, weekday } = headlineDate(date, today)
  return { primary: monthDay, secondary: date === today ? "今天" : weekday }
}

/** Shown in place of "nothing to do" if a computer has never sent its dates. */
export const NOT_EVERYTHING_KNOWN = "还有电脑的日程没有同步到手机"

/** Shown in place of the dates if the computer's program is too old to send any. */
export const DATES_AFTER_UPDATE = "把电脑上的梧岚更新到最新版，案卷排期就会同步到这里"

const countOf = (items: ReadonlyArray<WorkbenchItem>, test: (item: WorkbenchItem) => boolean) =>
  items.reduce((count, item) => count + Number(test(item)), 0)

/** The summary of the chosen day. It says that the day is free only if all computers have sent their dates. */
export const workbenchSubrowModel = (given: {
  readonly items: ReadonlyArray<WorkbenchItem>
  readonly isAllKnown: boolean
  /** How much there is to act on. */
  readonly actionCount: number
  readonly selectedDate: CalendarDate
  readonly today: CalendarDate
  readonly mode: WorkbenchCalendarMode
}): string => {
  const { actionCount, isAllKnown, items, mode, selectedDate, today } = given
  const weekday = weekdayLabel(selectedDate)
  const ofDay = itemsOfDay(items, selectedDate)
  if (selectedDate !== today) {
    const free = isAllKnown ? ["没有安排"] : []
    const text = ofDay.length > 0 ? [`${ofDay.length} 项安排`] : free
    return [
      ...(mode === "month" ? [withWeekday(dayLabel(selectedDate, today), selectedDate)] : []),
      ...text
    ].join(" · ")
  }
  const open = ofDay.filter(({ completed }) => !completed)
  const hearings = countOf(open, ({ eventKind }) => eventKind === "hearing")
  const others = countOf(open, isAppointment) - hearings
  const parts = [
    ...(hearings > 0 ? [`${hearings} 场开庭`] : []),
    ...(others > 0 ? [`${others} 项${hearings > 0 ? "其他" : ""}安排`] : []),
    ...(actionCount > 0 ? [`${actionCount} 件要办`] : [])
  ]
  if (parts.length > 0) return [weekday, ...parts].join(" · ")
  return isAllKnown && ofDay.length === 0 ? `${weekday} · 今天没有安排` : weekday
}
