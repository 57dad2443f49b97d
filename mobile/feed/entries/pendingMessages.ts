import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { once } from "../worklog/sameAsBefore"
import type { MessageEntry, ThreadFeedEntry } from "./feedEntry"

const pendingEntry = (acknowledged: boolean) =>
  once((pendingMessage: QueuedThreadMessage): MessageEntry => {
    const { createdAt, messageId, text } = pendingMessage
    return {
      type: "message",
      id: messageId,
      createdAt,
      pendingMessage,
      ...(acknowledged && { acknowledged }),
      message: {
        id: messageId,
        role: "user",
        text,
        turnId: null,
        streaming: false,
        createdAt,
        updatedAt: createdAt
      }
    }
  })

const queuedEntry = pendingEntry(false)
const acknowledgedEntry = pendingEntry(true)

/** Adds messages that the thread doesn't hold yet at its end, whatever this phone's clock says. None is shown twice. */
export const withPendingMessages = (
  feed: ReadonlyArray<ThreadFeedEntry>,
  acknowledged: ReadonlyArray<QueuedThreadMessage>,
  queued: ReadonlyArray<QueuedThreadMessage>
): ReadonlyArray<ThreadFeedEntry> => {
  if (acknowledged.length === 0 && queued.length === 0) return feed
  const known = new Set(feed.map(({ id }) => id))
  const isNew = ({ messageId }: QueuedThreadMessage) => !known.has(messageId) && known.add(messageId)
  const waiting = queued.filter(isNew)
  return [...feed, ...acknowledged.filter(isNew).map(acknowledgedEntry), ...waiting.map(queuedEntry)]
}
