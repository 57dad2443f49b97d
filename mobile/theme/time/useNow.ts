import { useEffect, useState } from "react"
import { useIsAppActive } from "./useIsAppActive"

const MINUTE_MS = 60_000

/**
 * The present time, updated every minute, for texts such as "3分钟前". It stops while the screen is not seen, and is
 * updated at once when it is seen again: timers stop while a phone sleeps, and yesterday's date must not show.
 */
export const useNow = (isSeen = true): number => {
  const [now, setNow] = useState(Date.now)
  const isRunning = useIsAppActive() && isSeen
  useEffect(() => {
    if (!isRunning) return
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, MINUTE_MS)
    return () => clearInterval(timer)
  }, [isRunning])
  return now
}
