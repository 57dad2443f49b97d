import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { toSortableTimestamp } from "@quarnix/client-runtime/state/threads/sortableTimestamp"
import { localDayNumber } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"

/** A message that has started no turn after this time is not expected to start one any more. */
const QUEUED_TURN_START_GRACE_MS = 120_000

const HOUR_MS = 3_600_000
const EVENING_HOUR = 18
const MORNING_HOUR = 9

/** ISO 8601. */
interface At {
  readonly now: string
}

/** Whether a time is later than another. False if either is absent or unreadable. */
export const isLater = (time: string | null | undefined, than: string | null | undefined): boolean => {
  const [a, b] = [toSortableTimestamp(time), toSortableTimestamp(than)]
  return a !== null && b !== null && a > b
}

const waitsForUser = ({ hasPendingApprovals, hasPendingUserInput }: ScopedThreadShell) =>
  hasPendingApprovals || hasPendingUserInput

/** Whether the user has just said something that the agent is about to begin with. */
const hasQueuedTurnStart = (thread: ScopedThreadShell, { now }: At): boolean => {
  const { latestTurn, latestUserMessageAt, session } = thread
  const [saidAt, present] = [toSortableTimestamp(latestUserMessageAt), toSortableTimestamp(now)]
  if (saidAt === null || present === null || session?.status === "error") return false
  if (Math.abs(present - saidAt) > QUEUED_TURN_START_GRACE_MS) return false
  const { completedAt, requestedAt, startedAt } = latestTurn ?? {}
  return [requestedAt, startedAt, completedAt].every((time) => !time || isLater(latestUserMessageAt, time))
}

/** Whether a conversation can be snoozed. One that waits for the user or is about to start would wake at once. */
export const canSnooze = (thread: ScopedThreadShell, at: At): boolean =>
  !waitsForUser(thread) && !hasQueuedTurnStart(thread, at)

/** When a conversation can be snoozed again, if only a message that was just sent prevents it. In milliseconds. */
export const resolveThreadListV2SnoozeGateExpiryMs = (thread: ScopedThreadShell, at: At): number | null => {
  const saidAt = toSortableTimestamp(thread.latestUserMessageAt)
  return saidAt === null || waitsForUser(thread) || !hasQueuedTurnStart(thread, at)
    ? null
    : saidAt + QUEUED_TURN_START_GRACE_MS
}

/** Whether something has happened in a snoozed conversation that the user wants to know of. */
export const threadRaisedHandWhileSnoozed = (thread: ScopedThreadShell): boolean => {
  const { latestTurn, session, snoozedAt } = thread
  if (waitsForUser(thread)) return true
  if (session?.status === "error" && (!snoozedAt || isLater(session.updatedAt, snoozedAt))) return true
  return latestTurn?.state === "completed" && isLater(latestTurn.completedAt, snoozedAt)
}

export const effectiveSnoozed = (thread: ScopedThreadShell, { now }: At): boolean =>
  isLater(thread.snoozedUntil, now) && !threadRaisedHandWhileSnoozed(thread)

export interface SnoozePreset {
  readonly id: "hour" | "three-hours" | "evening" | "tomorrow" | "next-week"
  readonly label: string
  /** The moment itself, as a clock shows it. */
  readonly whenLabel: string
  /** ISO 8601. */
  readonly snoozedUntil: string
}

const LABELS = {
  hour: "1 小时后",
  "three-hours": "3 小时后",
  evening: "今晚",
  tomorrow: "明天",
  "next-week": "下周"
} as const

const preset = (id: SnoozePreset["id"], until: Date): SnoozePreset => {
  const clock = clockLabel(until, "later")
  return {
    id,
    label: LABELS[id],
    whenLabel: id === "next-week" ? `周一 ${clock}` : clock,
    snoozedUntil: until.toISOString()
  }
}

/** So many days from now by the calendar, which is not always so many times 24 hours. */
const dayAt = (now: Date, daysAhead: number, hour: number) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + daysAhead, hour)

export const resolveSnoozePresets = (now: Date): ReadonlyArray<SnoozePreset> => {
  const inHours = (hours: number) => new Date(now.getTime() + hours * HOUR_MS)
  const evening = dayAt(now, 0, EVENING_HOUR)
  const daysToMonday = (8 - now.getDay()) % 7 || 7
  return [
    preset("hour", inHours(1)),
    preset("three-hours", inHours(3)),
    ...(evening.getTime() - now.getTime() > HOUR_MS ? [preset("evening", evening)] : []),
    preset("tomorrow", dayAt(now, 1, MORNING_HOUR)),
    // On a Sunday, next Monday is tomorrow, which is offered already.
    ...(daysToMonday > 1 ? [preset("next-week", dayAt(now, daysToMonday, MORNING_HOUR))] : [])
  ]
}

/** How long a conversation still sleeps. */
export const snoozeWakeLabel = (wakeAt: string, { now }: At): string => {
  const left = Date.parse(wakeAt) - Date.parse(now)
  if (!(left > 0)) return "现在"
  if (left < HOUR_MS) return `${Math.ceil(left / 60_000)}分钟后`
  // Lists know the time to the minute: of three hours, a little more than three seems to be left at first.
  if (left < 24 * HOUR_MS) return `${Math.ceil((left - 60_000) / HOUR_MS)}小时后`
  return `${localDayNumber(Date.parse(wakeAt)) - localDayNumber(Date.parse(now))}天后`
}

type SnoozeChoice =
  | { readonly _tag: "not-snooze" }
  | { readonly _tag: "selected"; readonly preset: SnoozePreset }
  | { readonly _tag: "expired" }

export const SNOOZE_ACTION = "snooze:"

/**
 * What an entry of the snooze menu stands for once it is chosen: "in one hour" counts from then, and an evening that is
 * no longer offered still holds while it lies ahead.
 */
export const resolveThreadListV2SnoozeMenuSelection = ({
  displayedPresets,
  event,
  now
}: {
  readonly event: string
  readonly displayedPresets: ReadonlyArray<SnoozePreset>
  readonly now: Date
}): SnoozeChoice => {
  if (!event.startsWith(SNOOZE_ACTION)) return { _tag: "not-snooze" }
  const isChosen = ({ id }: SnoozePreset) => SNOOZE_ACTION + id === event
  const fresh = resolveSnoozePresets(now).find(isChosen)
  const displayed = displayedPresets.find(isChosen)
  if (fresh !== undefined) return { _tag: "selected", preset: fresh }
  return displayed !== undefined && Date.parse(displayed.snoozedUntil) > now.getTime()
    ? { _tag: "selected", preset: displayed }
    : { _tag: "expired" }
}
