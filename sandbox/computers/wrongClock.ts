import type { FaultSwitches, ServiceFaults } from "../faults.ts"
import { type Speech, withTexts } from "./speech.ts"

const MINUTES_OFF = 10

export const SLOW = "slow-clock"
export const FAST = "fast-clock"

/** As `toISOString` writes the time on a computer's clock. */
const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/

/** A hearing is at its hour, whatever the clock says. */
const IN_THE_CALENDAR = new Set(["startsAt", "endsAt", "dueAt", "remindAt", "snoozeUntil", "snoozedUntil"])

/**
 * While a switch is on, all times on the computer's clock are ten minutes off, also those of the past. Times that a phone
 * has sent are changed back, so that it gets them as they were.
 */
export const wrongClock = <Faults extends ServiceFaults>(faults: FaultSwitches<Faults>): Speech => {
  const shifting =
    (direction: 1 | -1) =>
    <What>(what: What): What => {
      const minutes = MINUTES_OFF * direction * (Number(faults.isOn(FAST)) - Number(faults.isOn(SLOW)))
      if (minutes === 0) return what
      return withTexts(what, (text, name) =>
        TIME.test(text) && !IN_THE_CALENDAR.has(name)
          ? new Date(Date.parse(text) + minutes * 60_000).toISOString()
          : text
      )
    }
  return { said: shifting(1), heard: shifting(-1) }
}
