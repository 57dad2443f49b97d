import { localDateTimeKey } from "../../theme/time/clockTime"

interface SnoozePreset {
  readonly label: string
  /** A local minute, as in "2026-12-14T09:30". */
  readonly snoozeUntil: string
}

const HOUR_MS = 3_600_000
const MONDAY = 1
const FRIDAY = 5

/** When the lawyer may be reminded of a card that is put aside. */
export const assistantSnoozePresets = (now: number): ReadonlyArray<SnoozePreset> => {
  const today = new Date(now)
  const on = (days: number, hour: number) =>
    new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, hour)
  const isTonight = on(0, 20).getTime() > now
  const weekday = today.getDay()
  const isBeforeFriday =
    weekday >= MONDAY && (weekday < FRIDAY || (weekday === FRIDAY && on(0, 9).getTime() > now))
  const all: ReadonlyArray<readonly [string, Date]> = [
    ["1 小时后", new Date(now + HOUR_MS)],
    [isTonight ? "今晚 20:00" : "明晚 20:00", on(isTonight ? 0 : 1, 20)],
    ["明早 8:00", on(1, 8)],
    isBeforeFriday ? ["周五 9:00", on(FRIDAY - weekday, 9)] : ["下周一 9:00", on((8 - weekday) % 7 || 7, 9)]
  ]
  const presets = all.map(([label, at]) => ({ label, snoozeUntil: localDateTimeKey(at) }))
  return presets.filter(
    ({ snoozeUntil }, index) => presets.findIndex((each) => each.snoozeUntil === snoozeUntil) === index
  )
}
