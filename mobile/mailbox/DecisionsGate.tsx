import { type ReactNode, useEffect, useState } from "react"
import { offlineCommandOutbox } from "./commands/offlineCommands"

/**
 * Shows nothing before it is known what was decided and waits for a computer. A to-do that was ticked would stand there open
 * for a moment, and whoever presses then presses on what takes its place.
 */
export function DecisionsGate({ children }: { readonly children: ReactNode }) {
  const [isRead, setIsRead] = useState(false)
  useEffect(() => {
    // What cannot be read is tried again with the next decision.
    void offlineCommandOutbox
      .load()
      .catch(() => undefined)
      .then(() => setIsRead(true))
  }, [])
  return isRead && children
}
