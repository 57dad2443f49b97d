import {
  BEING_CONNECTED,
  isReachedSoon,
  WAITS_FOR_NETWORK
} from "@quarnix/client-runtime/connection/presentation"
import { absenceOf } from "../../connection/computers/tabEnvironments"
import { dayLabel, localDateKey, localDayNumber } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"

/** Milliseconds since the epoch, or ISO 8601. */
type Time = number | string | null | undefined

const JUST_NOW = "刚刚"
const MINUTE_MS = 60_000

const millisOf = (time: Time): number => {
  if (time === null || time === undefined) return NaN
  return typeof time === "number" ? time : Date.parse(time)
}

/** When something was last synchronised, such as "刚刚", "14:30" or "昨天 14:30". */
export const formatSyncTimeLabel = (time: Time, nowMs: number): string | null => {
  const millis = millisOf(time)
  if (!Number.isFinite(millis) || millis <= 0) return null
  // A screen's clock ticks once a minute, and is behind what has just happened.
  if (Math.abs(nowMs - millis) < MINUTE_MS) return JUST_NOW
  const date = new Date(millis)
  const clock = clockLabel(date)
  const days = localDayNumber(nowMs) - localDayNumber(millis)
  if (days === 0) return clock
  return days === 1
    ? `昨天 ${clock}`
    : `${dayLabel(localDateKey(date), localDateKey(new Date(nowMs)))} ${clock}`
}

const connectionText = (computer: Parameters<typeof absenceOf>[0]): string => {
  const { connectionState } = computer
  if (connectionState === "connected") return "在线"
  return connectionState === "offline" ? WAITS_FOR_NETWORK : absenceOf(computer)
}

export const formatComputerSyncSubtitle = ({
  connectionError = null,
  lastSyncAt,
  nowMs,
  ...computer
}: Parameters<typeof absenceOf>[0] & {
  /** Why the last attempt to connect failed, if it has. */
  readonly connectionError?: string | null
  readonly lastSyncAt: Time
  readonly nowMs: number
}): string => {
  const { connectionState } = computer
  const isComing = isReachedSoon({ phase: connectionState, error: connectionError })
  if (isComing && connectionState !== "connected") return BEING_CONNECTED
  const state = connectionText(computer)
  const label = formatSyncTimeLabel(lastSyncAt, nowMs)
  if (label === null) return state
  return `${state} · ${label === JUST_NOW ? "刚刚同步" : `${label} 同步`}`
}

/** When the last sync was and what a press does, such as "上次 14:30 · 立即同步". */
export const formatQuickSyncStatusValue = ({
  lastCompletedAt,
  nowMs,
  syncing
}: {
  readonly syncing: boolean
  readonly lastCompletedAt: Time
  readonly nowMs: number
}): string => {
  if (syncing) return "正在同步…"
  const label = formatSyncTimeLabel(lastCompletedAt, nowMs)
  if (label === null) return "立即同步"
  return `${label === JUST_NOW ? "刚刚同步" : `上次 ${label}`} · 立即同步`
}
