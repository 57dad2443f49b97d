import { useEffect, useEffectEvent } from "react"

/** The longest time that a timer can be set for. */
const LONGEST_MS = 2_147_483_647

/** Past the moment itself, so that it has come however coarse the timer is. */
const AFTER_MS = 50

/** Rings once at the moment, at once if it has passed, and never for what is none. */
export const useAlarm = (at: string | null, ring: () => void): void => {
  const ringNow = useEffectEvent(ring)
  useEffect(() => {
    const left = Date.parse(at ?? "") - Date.now()
    if (Number.isNaN(left)) return
    const timer = setTimeout(ringNow, Math.min(Math.max(left, 0) + AFTER_MS, LONGEST_MS))
    return () => clearTimeout(timer)
  }, [at])
}
