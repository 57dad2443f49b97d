import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { withoutContent } from "./draftChanges"
import type { DraftsDocument } from "./draftsDocument"

// Drafts lie in one file, and each queued message in its own. An app that ends between two writes leaves a message in
// both: it was about to go from its field into the queue, or back.

interface WithoutDoubles {
  readonly document: DraftsDocument
  readonly queued: ReadonlyArray<QueuedThreadMessage>
  /** Messages that are back in their fields, or were sent again from there. Their files have to be deleted. */
  readonly returned: ReadonlyArray<QueuedThreadMessage>
}

const writesBefore = ({ sentFrom }: QueuedThreadMessage): number => sentFrom?.writes ?? 0

/** What was found on the disk, with each message in one place. */
export const withoutDoubles = (
  document: DraftsDocument,
  stored: ReadonlyArray<QueuedThreadMessage>
): WithoutDoubles => {
  const gone = new Set([...document.returned, ...stored.flatMap(({ sentFrom }) => sentFrom?.contained ?? [])])
  const isReturned = ({ messageId }: QueuedThreadMessage) => gone.has(messageId)
  const queued = stored.filter((message) => !isReturned(message))
  const putAway = Object.values(document.signedOut).flatMap(({ queuedMessages }) => queuedMessages)
  return {
    queued,
    returned: stored.filter(isReturned),
    document: {
      ...document,
      returned: [],
      // Higher than the count that any message has noted, even if the drafts were lost and the count began again.
      writes: Math.max(document.writes, ...[...queued, ...putAway].map(writesBefore)) + 1,
      // A draft that was not written again since its message was sent is that message.
      drafts: queued.reduce(
        (drafts, { sentFrom }) =>
          sentFrom !== undefined && sentFrom.writes >= document.writes
            ? [sentFrom.draftKey, ...(sentFrom.emptied ?? [])].reduce(
                (left, key) => withoutContent(left, key),
                drafts
              )
            : drafts,
        document.drafts
      )
    }
  }
}
