import { useAtomValue } from "@effect/atom-react/Hooks"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { dispatchingMessageIdsAtom } from "../queue/threadOutboxManager"
import { unansweredMessageIdsAtom } from "./deliveryCells"

/** Whether a message is being sent at this moment. */
export const useIsGoingOut = (messageId: QueuedThreadMessage["messageId"] | undefined): boolean =>
  useAtomValue(dispatchingMessageIdsAtom, (ids) => messageId !== undefined && ids.has(messageId))

/** How far a waiting message is, in a few words. `unsent` says it of one that never went out. */
export const useDeliveryText = (message: QueuedThreadMessage | undefined, unsent: string): string => {
  const isGoingOut = useIsGoingOut(message?.messageId)
  const isUnanswered = useAtomValue(
    unansweredMessageIdsAtom,
    (ids) => message !== undefined && ids.has(message.messageId)
  )
  if (isGoingOut) return "正在发送…"
  if (message?.mayHaveArrived !== true) return isUnanswered ? "电脑还没能打开这条会话，打开后发送" : unsent
  return message.isWantedBack ? "等电脑答复，没送到就取回" : "可能已送到，等电脑答复"
}
