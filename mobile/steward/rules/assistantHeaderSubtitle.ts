import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { formatAssistantClock, isSameLocalDay, parseAssistantTime } from "./assistantTime"
import { patrolTriggerLabel } from "./labels"
import { joined } from "./payload"

/** What the steward has been at today, in one line. Null where there is nothing to say. */
export const assistantHeaderSubtitle = (
  { doing, patrol }: Pick<VeskoraAssistantSnapshot, "doing" | "patrol">,
  now: number
): string | null => {
  const isOfToday = isSameLocalDay(parseAssistantTime(patrol.lastRunAt), now)
  return (
    joined([
      isOfToday
        ? `${patrolTriggerLabel(patrol.lastTrigger)} ${formatAssistantClock(patrol.lastRunAt, now)} 做完`
        : null,
      doing.length > 0 ? `在做 ${doing.length} 件` : null
    ]) || null
  )
}
