import { useEffect, useState } from "react"
import { useIsAppActive } from "./useIsAppActive"

const MINUTE_MS = 60_000

/**
 * The present time, anew each minute: for texts such as "3分钟前". It stands while nobody sees the screen, and is right
 * at once when somebody does: a phone's timers sleep with it, and in the morning nobody must read yesterday's date.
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
