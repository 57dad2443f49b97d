import { useEffect, useState } from "react"
import { type CalendarDate, localDateKey } from "./calendarDate"
import { useIsAppActive } from "./useIsAppActive"

const MINUTE_MS = 60_000

/**
 * Reads the clock as each minute begins. This stops while the screen is not seen, and is done at once when it is seen again:
 * timers stop while a phone sleeps, and yesterday's date must not show.
 */
const useClock = <Value>(read: (before?: Value) => Value, isSeen: boolean): Value => {
  const [value, setValue] = useState(() => read())
  const isActive = useIsAppActive()
  const isRunning = isActive && isSeen
  useEffect(() => {
    if (!isRunning) return
    let timer: ReturnType<typeof setTimeout>
    const look = () => {
      setValue(read)
      timer = setTimeout(look, MINUTE_MS - (Date.now() % MINUTE_MS))
    }
    look()
    return () => clearTimeout(timer)
  }, [isRunning, read])
  return value
}

/** The present time. It stays the same within a minute, so that nothing is drawn anew. */
const presentTime = (before = 0): number => {
  const now = Date.now()
  return Math.floor(now / MINUTE_MS) === Math.floor(before / MINUTE_MS) ? before : now
}

/** The present time, to the minute, for texts such as "3分钟前". */
export const useNow = (isSeen = true): number => useClock(presentTime, isSeen)

const lastMidnight = (): number => new Date().setHours(0, 0, 0, 0)

/** The moment at which today began, for texts that name days and not minutes. */
export const useMidnight = (isSeen = true): number => useClock(lastMidnight, isSeen)

const presentDay = (): CalendarDate => localDateKey(new Date())

export const useToday = (isSeen = true): CalendarDate => useClock(presentDay, isSeen)
