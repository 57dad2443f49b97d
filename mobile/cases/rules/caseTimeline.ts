import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { dayNumber, monthDayLabel, slashedDay, withWeekday } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { severalDaysOf } from "./caseActions"
import { clockHere, dayHere, dayNumberHere, withoutZone } from "./dayHere"

export interface CaseTimelineNode {
  readonly key: string
  readonly dateText: string
  readonly title: string
  readonly subtitle: string | null
  /** "key" is the date that the case is heading for. */
  readonly variant: "now" | "done" | "key" | "upcoming"
}

type Timeline = VeskoraCaseOverview["timeline"]

/** Moves today behind everything that has passed: the computer may have been away for days. */
const withNowInPlace = (timeline: Timeline, today: number): Timeline => {
  const isPast = ({ at }: Timeline[number]) => (dayNumberHere(at) ?? today) < today
  const place = timeline.findIndex(({ kind }) => kind === "now")
  const last = timeline.findLastIndex((node) => node.kind !== "now" && isPast(node))
  if (place === -1 || last < place) return timeline
  return timeline.toSpliced(place, 1).toSpliced(last, 0, timeline[place]!)
}

export const buildTimelineNodes = (
  { milestone, timeline }: Pick<VeskoraCaseOverview, "milestone" | "timeline">,
  today: string,
  /** The case's items on the workbench. */
  ofCase: ReadonlyArray<WorkbenchItem> = []
): ReadonlyArray<CaseTimelineNode> => {
  const now = dayNumber(today)
  const goal = milestone && dayNumberHere(withoutZone(milestone.startsAt))
  const dates = timeline.map((node) => (node.kind === "event" ? { ...node, at: withoutZone(node.at) } : node))
  return withNowInPlace(dates, now).map(({ at, completedAt, kind, label }, position) => {
    const key = `${position}-${kind}-${at}`
    if (kind === "now") {
      const title = withWeekday(monthDayLabel(today), today)
      return { key, dateText: "今天", title, subtitle: null, variant: "now" }
    }
    const [date, first] = [dayHere(at), dayNumberHere(at)]
    const days = severalDaysOf({ startsAt: at, title: label }, ofCase)
    const day = days === null ? first : dayNumber(days.date)
    const isOver = Boolean(completedAt) || (day !== null && day < now)
    // The hour belongs to the first day only.
    const clock = isOver || day !== first ? null : clockHere(at)
    const isAhead = kind === "event" && !completedAt && day !== null && day > now
    return {
      key,
      // A year has a line of its own: beside it, the day would break.
      dateText: date === null ? at : slashedDay(date, today).replace(/^(\d{4})\//, "$1\n"),
      title: label,
      subtitle:
        [isOver ? null : days?.label, clock && clockLabel(clock), isAhead && `还有 ${day - now} 天`]
          .filter(Boolean)
          .join(" · ") || null,
      variant: isOver ? "done" : first !== null && first === goal ? "key" : "upcoming"
    }
  })
}

/** The index of today. Where the computer has not listed it, as it may be in a closed case, it follows what is over. */
export const placeOfToday = (nodes: ReadonlyArray<Pick<CaseTimelineNode, "variant">>): number => {
  const listed = nodes.findIndex(({ variant }) => variant === "now")
  return listed === -1 ? nodes.findLastIndex(({ variant }) => variant === "done") + 1 : listed
}

/** The age of a case in days. The day on which it was opened is the first. */
export const caseAgeDays = (createdAt: string, today: string): number | null => {
  const opened = dayNumberHere(createdAt)
  return opened === null ? null : Math.max(1, dayNumber(today) - opened + 1)
}
