import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { tick } from "../platform/screen/tick"
import { useIsAppActive } from "../theme/time/useIsAppActive"
import { makeReplyTicks } from "./replyTicks"

/**
 * Makes the phone vibrate lightly while an answer is being written and the conversation is on the screen. Mount a new
 * one for another conversation.
 */
export const useReplyTicks = (thread: ScopedThreadRef): void => {
  const isFocused = useIsFocused()
  const isActive = useIsAppActive()
  const isSeen = isFocused && isActive
  const listen = useEffectEvent(() => {
    const hear = makeReplyTicks(tick)
    return appAtomRegistry.subscribe(
      environmentThreadDetails.messagesAtom(thread),
      (messages) => hear(messages, Date.now()),
      { immediate: true }
    )
  })
  useEffect(() => (isSeen ? listen() : undefined), [isSeen])
}
