import { useEffect, useEffectEvent } from "react"

/** The longest time that a timer can be set for. */
const LONGEST_MS = 2_147_483_647

/** Rings a little late, because a timer may end slightly too early. */
const AFTER_MS = 50

/** Calls `ring` once at this time, or at once if it has passed. Never calls it for null or an unreadable time. */
export const useAlarm = (at: string | null, ring: () => void): void => {
  const ringNow = useEffectEvent(ring)
  useEffect(() => {
    const left = Date.parse(at ?? "") - Date.now()
    if (Number.isNaN(left)) return
    const timer = setTimeout(ringNow, Math.min(Math.max(left, 0) + AFTER_MS, LONGEST_MS))
    return () => clearTimeout(timer)
  }, [at])
}
