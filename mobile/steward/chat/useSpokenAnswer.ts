import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { useEffect, useRef } from "react"
import { announce } from "../../platform/screen/announce"
import { spokenAnswer } from "./spokenAnswer"

/** Has a screen reader say what the steward answers, once all of it is there. What was said before is not read out. */
export const useSpokenAnswer = (
  { conversationStatus, messages }: VeskoraAssistantSnapshot,
  isSeen: boolean
): void => {
  const isAnswering = conversationStatus === "running"
  const wasAnswering = useRef(false)
  useEffect(() => {
    const latest = messages?.at(-1)
    const hasAnswered = wasAnswering.current && !isAnswering
    wasAnswering.current = isAnswering
    if (hasAnswered && isSeen && latest && latest.role !== "user") announce(spokenAnswer(latest.content))
  }, [isAnswering, isSeen, messages])
}
