import { clockLabel } from "../../theme/time/clockLabel"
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
  const preset = (label: string, at: Date): SnoozePreset => ({ label, snoozeUntil: localDateTimeKey(at) })
  const presetOn = (day: string, at: Date) => preset(`${day} ${clockLabel(at, "later")}`, at)
  const presets = [
    preset("1 小时后", new Date(now + HOUR_MS)),
    isTonight ? presetOn("今晚", on(0, 20)) : presetOn("明晚", on(1, 20)),
    presetOn("明早", on(1, 8)),
    isBeforeFriday
      ? presetOn("周五", on(FRIDAY - weekday, 9))
      : presetOn("下周一", on((8 - weekday) % 7 || 7, 9))
  ]
  return presets.filter(
    ({ snoozeUntil }, index) => presets.findIndex((each) => each.snoozeUntil === snoozeUntil) === index
  )
}
