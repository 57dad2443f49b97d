import { useEffect, useState } from "react"
import { useIsAppActive } from "./useIsAppActive"

const MINUTE_MS = 60_000

/**
 * The present time, updated as each minute begins, for texts such as "3分钟前", a clock, and what is due today. It stops
 * while the screen is not seen, and is updated at once when it is seen again: timers stop while a phone sleeps, and
 * yesterday's date must not show.
 */
export const useNow = (isSeen = true): number => {
  const [now, setNow] = useState(Date.now)
  const isRunning = useIsAppActive() && isSeen
  useEffect(() => {
    if (!isRunning) return
    let timer: ReturnType<typeof setTimeout>
    const tick = () => {
      const present = Date.now()
      setNow(present)
      timer = setTimeout(tick, MINUTE_MS - (present % MINUTE_MS))
    }
    tick()
    return () => clearTimeout(timer)
  }, [isRunning])
  return now
}
