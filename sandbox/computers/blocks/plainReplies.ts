import type { OrchestrationThreadDetailSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"

const CARD = /^```veskora:[^]*?^```$/gm

const withoutCards = (text: string): string => text.replace(CARD, "（这里有一张卡片，请在电脑上查看。）")

/** A conversation for a phone that cannot draw cards. */
export const plainSnapshot = (
  snapshot: OrchestrationThreadDetailSnapshot
): OrchestrationThreadDetailSnapshot => ({
  ...snapshot,
  thread: {
    ...snapshot.thread,
    messages: snapshot.thread.messages.map((message) => ({ ...message, text: withoutCards(message.text) }))
  }
})

/**
 * The events of a conversation, for the same phone. It gets a reply only once that is complete: half a card can't be turned
 * into text. `textOf` gives the whole text of a message.
 */
export const plainItems = (
  item: OrchestrationThreadStreamItem,
  textOf: (messageId: string) => string
): ReadonlyArray<OrchestrationThreadStreamItem> => {
  if (item.kind === "snapshot") return [{ ...item, snapshot: plainSnapshot(item.snapshot) }]
  if (item.kind !== "event" || item.event.type !== "thread.message-sent") return [item]
  const { payload } = item.event
  if (payload.streaming) return []
  const text = withoutCards(textOf(payload.messageId))
  return [{ ...item, event: { ...item.event, payload: { ...payload, text } } }]
}
