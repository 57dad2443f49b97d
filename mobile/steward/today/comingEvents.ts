import { compareText } from "@quarnix/shared/compareText"
import { minutesAfterMidnight } from "../../theme/time/clockTime"
import { isUnderWay, type WorkbenchItem } from "../../workbench/rules/workbenchItems"

/** How long after its beginning an event still counts as the next one: the lawyer may be late, or at the door. */
const GRACE_MINUTES = 15

export interface PresentTime {
  /** YYYY-MM-DD. */
  readonly today: string
  /** Minutes after midnight. */
  readonly nowMinutes: number
}

const orderOf = (item: WorkbenchItem, today: string): string =>
  isUnderWay(item, today) ? "later" : `${item.date}${item.startTime ?? "99:99"}`

const isAhead = (
  { completed, date, kind, startTime }: WorkbenchItem,
  { nowMinutes, today }: PresentTime
): boolean => {
  if (completed || kind !== "event" || date === null || date < today) return false
  const begins = date === today && startTime !== null ? minutesAfterMidnight(startTime) : null
  return begins === null || begins >= nowMinutes - GRACE_MINUTES
}

/**
 * The next event and the one after it. On the same day, events with a time come before those that last all day. Events that last
 * for months come after all others.
 */
export const comingEvents = (
  items: ReadonlyArray<WorkbenchItem>,
  time: PresentTime
): readonly [next?: WorkbenchItem, then?: WorkbenchItem] => {
  const [next, then] = items
    .filter((item) => isAhead(item, time))
    .map((item) => [orderOf(item, time.today), item] as const)
    .toSorted(([a], [b]) => compareText(a, b))
    .map(([, item]) => item)
  if (next === undefined) return []
  return then === undefined ? [next] : [next, then]
}
