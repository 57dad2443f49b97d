import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"

type Message = Pick<OrchestrationMessage, "id" | "role" | "streaming" | "text">

const LEAST_MS = 320

/**
 * Calls `tick` as a reply begins and while it grows, a few times a second at most. What was being written when the first
 * messages came does not count as a beginning.
 */
export const makeReplyTicks = (tick: () => void) => {
  let before: Message | undefined
  let isFirst = true
  let tickedAt = 0
  return (messages: ReadonlyArray<Message>, now: number): void => {
    const reply = messages.findLast(({ role, streaming }) => role === "assistant" && streaming)
    const grows =
      reply?.id === before?.id
        ? (reply?.text.length ?? 0) > (before?.text.length ?? 0) && now - tickedAt >= LEAST_MS
        : reply !== undefined
    before = reply
    if (grows && !isFirst) {
      tickedAt = now
      tick()
    }
    isFirst = false
  }
}
