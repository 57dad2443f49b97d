import { useEffect, useState } from "react"

const MINUTE_MS = 60_000

/** The present time, anew each minute: for texts such as "3分钟前". It stands while nobody sees the screen. */
export const useNow = (isSeen = true): number => {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!isSeen) return
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, MINUTE_MS)
    return () => clearInterval(timer)
  }, [isSeen])
  return now
}
