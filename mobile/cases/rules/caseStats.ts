import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { compareText } from "@quarnix/shared/compareText"
import { withCommas } from "@quarnix/shared/withCommas"
import { dayNumber } from "../../theme/time/calendarDate"
import { isUnderWay, type WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { lastingItem } from "./caseActions"
import { dayNumberHere, withoutZone } from "./dayHere"

// The few figures that stand over a case: what it is about, and how long until the next dates.

export interface CaseStatCell {
  readonly key: string
  readonly label: string
  readonly value: string
  /** Stands after the value. Empty where the value says it all. */
  readonly unit: string
}

const TEN_THOUSAND = 10_000
const MOST_EVENTS = 2

/** The amount in dispute, with its unit. Null where nothing is in dispute, or less than a yuan. */
export const formatAmountInDisputeStat = (
  cents: number | null
): Pick<CaseStatCell, "unit" | "value"> | null => {
  const yuan = Math.round((cents ?? 0) / 100)
  if (!Number.isFinite(yuan) || yuan <= 0) return null
  return yuan < TEN_THOUSAND
    ? { value: withCommas(String(yuan)), unit: "元" }
    : { value: String(Math.round(yuan / 1000) / 10), unit: "万" }
}

const untilEvent = (days: number): Pick<CaseStatCell, "unit" | "value"> =>
  days < 2 ? { value: days === 0 ? "今天" : "明天", unit: "" } : { value: String(days), unit: "天后" }

/** The figures that stand over a case. Empty for a single one, which is not worth a strip of its own. */
export const buildCaseStatCells = (
  { amountInDisputeCents, timeline }: Pick<VeskoraCaseOverview, "amountInDisputeCents" | "timeline">,
  today: string,
  /** The case's items on the workbench. */
  ofCase: ReadonlyArray<WorkbenchItem> = []
): ReadonlyArray<CaseStatCell> => {
  const now = dayNumber(today)
  const amount = formatAmountInDisputeStat(amountInDisputeCents)
  const events = timeline
    .flatMap(({ at, completedAt, kind, label }, position) => {
      const lasting = lastingItem({ startsAt: at, title: label }, ofCase)
      // Nobody waits for a date that is under way already, and it would hide tomorrow's hearing.
      if (lasting !== undefined && isUnderWay(lasting, today)) return []
      const day = lasting === undefined ? dayNumberHere(withoutZone(at)) : dayNumber(lasting.date!)
      return kind === "event" && !completedAt && day !== null && day >= now
        ? [{ key: `event-${position}-${at}`, at, days: day - now, label }]
        : []
    })
    .toSorted((a, b) => a.days - b.days || compareText(a.at, b.at))
    .slice(0, MOST_EVENTS)
  const cells = [
    ...(amount === null ? [] : [{ key: "amount", label: "标的", ...amount }]),
    ...events.map(({ days, key, label }) => ({ key, label, ...untilEvent(days) }))
  ]
  return cells.length < 2 ? [] : cells
}
