import { useState } from "react"
import { type CalendarDate, localDateKey, addDays, plusMonths } from "../../theme/time/calendarDate"
import type { WorkbenchCalendarMode } from "../rules/headings"

export type WorkbenchDay = ReturnType<typeof useWorkbenchDay>

/** The clock and the chosen day. At midnight the new day is chosen. */
export const useWorkbenchDay = (now: number) => {
  const [chosen, setChosen] = useState<{ readonly on: CalendarDate; readonly date: CalendarDate } | null>(
    null
  )
  const [mode, setMode] = useState<WorkbenchCalendarMode>("week")
  const today = localDateKey(new Date(now))
  const selectedDate = chosen?.on === today ? chosen.date : today
  const select = (date: CalendarDate) => setChosen({ on: today, date })
  const clock = new Date(now)
  return {
    today,
    nowMinutes: clock.getHours() * 60 + clock.getMinutes(),
    mode,
    toggleMode: () => setMode(mode === "week" ? "month" : "week"),
    selectedDate,
    select,
    /** Moves the chosen day by one week or month. */
    step: (unit: WorkbenchCalendarMode, by: 1 | -1) =>
      select(unit === "month" ? plusMonths(selectedDate, by) : addDays(selectedDate, 7 * by))
  }
}
