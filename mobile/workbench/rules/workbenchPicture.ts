import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { type CalendarDate, addDays, writtenDate } from "../../theme/time/calendarDate"
import { NOTHING_TICKED, workbenchActionItems } from "./toDo"
import {
  collectWorkbenchItems,
  daysOf,
  WORKBENCH_REVIEW_LOOKBACK_DAYS,
  type WorkbenchSource
} from "./workbenchItems"

/** The part of the workbench that the next start draws before the app has loaded. */
export interface WorkbenchPicture {
  readonly sources: ReadonlyArray<
    Pick<WorkbenchSource, "environmentId" | "label" | "sharedCases"> & {
      readonly snapshot: VeskoraWorkbenchSnapshot
    }
  >
  /** How many to-dos there are besides those in `sources`. */
  readonly moreToDo: number
  /** True if every computer had told of its dates. Pictures of earlier versions don't say it. */
  readonly isAllKnown?: boolean
}

/** The most things to do that the picture has: several screens of them. */
const MOST_TO_DO = 40

const isWithin =
  (from: CalendarDate, end: CalendarDate) =>
  (first: CalendarDate | null | undefined, last = first): boolean =>
    first != null && last! >= from && first < end

/** The first and the last day of a week are at most this many days away from any day in it. */
const REST_OF_WEEK = 6

/** The weeks of this month and of the next, and what is still to be reviewed before them. */
const isAroundMonthOf = (today: CalendarDate) => {
  const first = `${today.slice(0, 7)}-01`
  return isWithin(addDays(first, -REST_OF_WEEK - WORKBENCH_REVIEW_LOOKBACK_DAYS), addDays(first, 70))
}

/** The days whose dots the next start may show: this week's and the next one's. */
const isInWeeksOf = (today: CalendarDate) => isWithin(addDays(today, -REST_OF_WEEK), addDays(today, 14))

const toDo = (sources: ReadonlyArray<WorkbenchSource>, today: CalendarDate) =>
  workbenchActionItems(collectWorkbenchItems(sources, today), today, NOTHING_TICKED.kept)

/**
 * A workbench may hold years, and a phone takes its time to open what it has sealed. The picture has the dates around this
 * month, what is to be done first, and a number for the rest.
 */
export const workbenchPicture = (
  sources: ReadonlyArray<WorkbenchSource>,
  today: CalendarDate,
  isAllKnown: boolean
): WorkbenchPicture => {
  const all = toDo(sources, today)
  const first = new Set(all.slice(0, MOST_TO_DO).map(({ id }) => id))
  const [isAround, isSoon] = [isAroundMonthOf(today), isInWeeksOf(today)]
  const kept = sources.flatMap((source) => {
    const { environmentId, snapshot } = source
    if (snapshot === null) return []
    const events = snapshot.events.filter((event) => {
      const days = daysOf(event)
      return isAround(days?.first, days?.last) || first.has(`${environmentId}:${event.key}`)
    })
    const tasks = snapshot.tasks.filter(
      ({ dueOn, status, taskId }) =>
        first.has(`${environmentId}:${taskId}`) || (status !== "done" && isSoon(writtenDate(dueOn)))
    )
    return [{ ...source, snapshot: { ...snapshot, events, tasks } }]
  })
  return {
    sources: kept.map(({ environmentId, label, sharedCases = {}, snapshot }) => ({
      environmentId,
      label,
      ...(Object.keys(sharedCases).length > 0 && { sharedCases }),
      snapshot
    })),
    moreToDo: all.length - toDo(kept, today).length,
    isAllKnown
  }
}
