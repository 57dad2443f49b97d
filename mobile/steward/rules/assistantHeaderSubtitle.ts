import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { localTimeKey } from "../../theme/time/clockTime"
import { isSameLocalDay, parseAssistantTime } from "./assistantTime"
import { patrolTriggerLabel } from "./labels"
import { joined } from "./payload"

/** What the steward has been at today, in one line. Null where there is nothing to say. */
export const assistantHeaderSubtitle = (
  { doing, patrol }: Pick<VeskoraAssistantSnapshot, "doing" | "patrol">,
  now: number
): string | null => {
  const last = parseAssistantTime(patrol.lastRunAt)
  const ofToday = isSameLocalDay(last, now) ? last : null
  return (
    joined([
      ofToday && `${patrolTriggerLabel(patrol.lastTrigger)} ${localTimeKey(ofToday)} 做完`,
      doing.length > 0 ? `在做 ${doing.length} 件` : null
    ]) || null
  )
}
