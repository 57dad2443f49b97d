import { caseEntryKey } from "../../docket/caseListEntries"
import { dayNumber, addDays } from "../../theme/time/calendarDate"
import { needsAction, oldestToReview, WORKBENCH_URGENT_DEADLINE_DAYS } from "../../workbench/rules/toDo"
import { workbenchDueLabel } from "../../workbench/rules/tones"
import { compareByDate, isUnderWay, type WorkbenchItem } from "../../workbench/rules/workbenchItems"

// What the dates and to-dos of the workbench say of each case.

/** A date within this many days puts its case under the filter for near dates. */
const CASE_RECENT_SCHEDULE_DAYS = 14

/** True for dates that are still to come, and for past ones that the lawyer still has to deal with. */
const isDateStillOpen = (today: string) => {
  const isToDo = needsAction(today)
  return (item: WorkbenchItem): boolean =>
    !item.completed && item.date !== null && (item.date >= today || isToDo(item))
}

/** The day that counts for an item. One that lasts for months counts with its end, and not with every day until then. */
const countingDay = (item: WorkbenchItem, today: string): string =>
  isUnderWay(item, today) ? item.severalDays!.last : item.date!

/** What the page of a case lists: also to-dos without a date. */
export const openItemsOfCase = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string
): ReadonlyArray<WorkbenchItem> => {
  const isOpen = isDateStillOpen(today)
  return items.filter((item) => isOpen(item) || (item.date === null && !item.completed))
}

export const itemsByCase = (
  items: ReadonlyArray<WorkbenchItem>
): ReadonlyMap<string, ReadonlyArray<WorkbenchItem>> => {
  const ofCases = items.filter(({ target }) => target !== null)
  return Map.groupBy(ofCases, ({ target }) => caseEntryKey(target!))
}

interface ScheduledCases {
  readonly scheduledKeys: ReadonlySet<string>
  /** The keys of the cases in which something is late, or due within days. */
  readonly urgentKeys: ReadonlySet<string>
}

export const scheduledCases = (
  byCase: ReadonlyMap<string, ReadonlyArray<WorkbenchItem>>,
  today: string
): ScheduledCases => {
  const isOpen = isDateStillOpen(today)
  const [soon, near] = [CASE_RECENT_SCHEDULE_DAYS, WORKBENCH_URGENT_DEADLINE_DAYS].map((days) =>
    addDays(today, days)
  )
  const keysWith = (isMeant: (date: string) => boolean) =>
    new Set(
      [...byCase].flatMap(([key, items]) =>
        items.some((item) => isOpen(item) && isMeant(countingDay(item, today))) ? [key] : []
      )
    )
  return {
    scheduledKeys: keysWith((date) => date >= today && date <= soon!),
    urgentKeys: keysWith((date) => date <= near!)
  }
}

export interface CaseNextEvent {
  readonly title: string
  /** The kind of the event, or its title where that says more. */
  readonly shortTitle: string
  /** When the event is due. */
  readonly label: string
  readonly tone: "red" | "violet" | "orange" | "gray"
}

const shortTitleOf = ({ kind, tag, title }: WorkbenchItem): string => {
  if (kind === "task" || tag === "待办") return title.trim() || tag
  return tag === "期限" && title.includes("举证") ? "举证期限" : tag
}

const toneOf = ({ tag }: WorkbenchItem, left: number): CaseNextEvent["tone"] => {
  if (left < 0) return "red"
  if (tag === "会见") return "violet"
  return left <= WORKBENCH_URGENT_DEADLINE_DAYS ? "orange" : "gray"
}

/**
 * Whether an item gives way to the next hearing, before which it would stand for weeks: it lasts long, cannot be ticked, or
 * nobody has ticked it for long.
 */
const givesWay = (item: WorkbenchItem, today: string): boolean =>
  isUnderWay(item, today) ||
  (item.kind === "event" && item.date! < (item.showCheckbox ? oldestToReview(today) : today))

/** What comes next among the items of one case; what is late comes first. */
export const nextEventForCase = (
  items: ReadonlyArray<WorkbenchItem>,
  today: string
): CaseNextEvent | null => {
  const open = items.filter(isDateStillOpen(today)).toSorted(compareByDate)
  const next = open.find((item) => !givesWay(item, today)) ?? open[0]
  if (next === undefined) return null
  const date = countingDay(next, today)
  return {
    title: next.title,
    shortTitle: shortTitleOf(next),
    label: workbenchDueLabel({ ...next, date }, today)!.text,
    tone: toneOf(next, dayNumber(date) - dayNumber(today))
  }
}
