import { type ReactNode, useEffect, useState } from "react"
import { offlineCommandOutbox } from "./commands/offlineCommands"

/**
 * Shows the app once the decisions that wait for a computer have been read. Before that, a to-do that was ticked would look
 * open, and a press on it would hit the row that takes its place a moment later.
 */
export function DecisionsGate({ children }: { readonly children: ReactNode }) {
  const [isRead, setIsRead] = useState(false)
  useEffect(() => {
    // If reading fails, the next decision tries again.
    void offlineCommandOutbox
      .load()
      .catch(() => undefined)
      .then(() => setIsRead(true))
  }, [])
  return isRead && children
}
