import { useState } from "react"
import { useNow } from "../../theme/time/useNow"
import { getPendingThreadOrder } from "../order/pendingThreadOrder"

/** The present minute, for a list that sets an alarm with `onWake` for the next conversation that wakes. */
export const useWakingNow = (): { readonly now: string; readonly onWake: () => void } => {
  const minute = useNow()
  const [wokenAt, setWokenAt] = useState(0)
  return {
    now: new Date(Math.max(minute, wokenAt)).toISOString(),
    onWake: () => {
      // An order that is shown ahead of the computers does not outlast a change of its section.
      getPendingThreadOrder()
      setWokenAt(Date.now())
    }
  }
}
