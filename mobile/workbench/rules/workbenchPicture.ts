import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { type CalendarDate, mondayOf, plusDays, writtenDate } from "../../theme/time/calendarDate"
import { monthGridRange } from "./calendar"
import { NOTHING_TICKED, workbenchActionItems } from "./toDo"
import { collectWorkbenchItems, WORKBENCH_REVIEW_LOOKBACK_DAYS, type WorkbenchSource } from "./workbenchItems"

/** Of the workbench, what the next start draws before the app has loaded. */
export interface WorkbenchPicture {
  readonly sources: ReadonlyArray<
    Pick<WorkbenchSource, "environmentId" | "label"> & { readonly snapshot: VeskoraWorkbenchSnapshot }
  >
  /** Beyond what is in there. */
  readonly moreToDo: number
}

/** Several screens of what is to be done. */
const MOST_TO_DO = 40

const isWithin = (from: CalendarDate, end: CalendarDate) => (written: string | null | undefined) => {
  const date = writtenDate(written)
  return date !== null && date >= from && date < end
}

const isAroundMonthOf = (today: CalendarDate) => {
  const { days, firstDay } = monthGridRange(today)
  return isWithin(plusDays(firstDay, -WORKBENCH_REVIEW_LOOKBACK_DAYS), plusDays(firstDay, 2 * days))
}

/** The days whose dots the next start may show. */
const isInWeeksOf = (today: CalendarDate) => {
  const monday = mondayOf(today)
  return isWithin(monday, plusDays(monday, 14))
}

const toDo = (sources: ReadonlyArray<WorkbenchSource>, today: CalendarDate) =>
  workbenchActionItems(collectWorkbenchItems(sources, today), today, NOTHING_TICKED.keptIds)

/**
 * A workbench may hold years, and a phone takes its time to open what it has sealed. The picture has the dates around this
 * month, what is to be done first, and a number for the rest.
 */
export const workbenchPicture = (
  sources: ReadonlyArray<WorkbenchSource>,
  today: CalendarDate
): WorkbenchPicture => {
  const all = toDo(sources, today)
  const first = new Set(all.slice(0, MOST_TO_DO).map(({ id }) => id))
  const [isAround, isSoon] = [isAroundMonthOf(today), isInWeeksOf(today)]
  const kept = sources.flatMap((source) => {
    const { environmentId, snapshot } = source
    if (snapshot === null) return []
    const events = snapshot.events.filter(
      ({ key, startsAt }) => isAround(startsAt) || first.has(`${environmentId}:${key}`)
    )
    const tasks = snapshot.tasks.filter(
      ({ dueOn, status, taskId }) =>
        first.has(`${environmentId}:${taskId}`) || (status !== "done" && isSoon(dueOn))
    )
    return [{ ...source, snapshot: { ...snapshot, events, tasks } }]
  })
  return {
    sources: kept.map(({ environmentId, label, snapshot }) => ({ environmentId, label, snapshot })),
    moreToDo: all.length - toDo(kept, today).length
  }
}
