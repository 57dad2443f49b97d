import { useState } from "react"
import { useNow } from "../../theme/time/useNow"

/** The present minute, for a list that sets an alarm with `onWake` for the next conversation that wakes. */
export const useWakingNow = (): { readonly now: string; readonly onWake: () => void } => {
  const minute = useNow()
  const [wokenAt, setWokenAt] = useState(0)
  return {
    now: new Date(Math.max(minute, wokenAt)).toISOString(),
    onWake: () => setWokenAt(Date.now())
  }
}
