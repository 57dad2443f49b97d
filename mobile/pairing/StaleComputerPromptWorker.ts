import { useContext, useEffect } from "react"
import { OpenScreensContext } from "../theme/navigation/openScreens"
import {
  drainStaleComputerPrompts,
  promptRemoveStaleSameNameComputers,
  usePendingStaleComputerPrompts
} from "./staleComputerPrompts"

/** How long neither the queue nor the screens may change before the user is asked. */
const STALE_PROMPT_SETTLE_MS = 700

/** Asks whether old entries of a newly paired computer may go, once no screen opens or closes any more. */
export default function StaleComputerPromptWorker() {
  const openScreens = useContext(OpenScreensContext)
  const queue = usePendingStaleComputerPrompts()
  useEffect(() => {
    if (queue.length === 0) return
    const timer = setTimeout(() => {
      for (const request of drainStaleComputerPrompts()) void promptRemoveStaleSameNameComputers(request)
    }, STALE_PROMPT_SETTLE_MS)
    return () => clearTimeout(timer)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- another screen starts the wait anew
  }, [queue, openScreens])
  return null
}
