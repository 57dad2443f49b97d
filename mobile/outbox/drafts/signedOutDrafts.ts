import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import type { ComposerDrafts } from "./composerDraft"
import { withDraftBack } from "./draftChanges"
import type { DraftsDocument, SetAsideDrafts } from "./draftsDocument"

// A phone may serve several lawyers. What one has typed and not sent is kept for that account, out of reach of others.

/** The messages on the disk. */
export interface StoredQueue {
  readonly remove: (message: QueuedThreadMessage) => Promise<unknown>
  readonly enqueue: (message: QueuedThreadMessage) => Promise<unknown>
}

const NOTHING: SetAsideDrafts = { drafts: {}, queuedMessages: [] }

const has = (messages: ReadonlyArray<QueuedThreadMessage>, { messageId }: QueuedThreadMessage): boolean =>
  messages.some((each) => each.messageId === messageId)

/** What an account has left on the phone, added to what was put away for it before. */
const withPutAway = (
  before: SetAsideDrafts,
  drafts: ComposerDrafts,
  messages: ReadonlyArray<QueuedThreadMessage>
): SetAsideDrafts => ({
  drafts: { ...before.drafts, ...drafts },
  queuedMessages: [...before.queuedMessages.filter((message) => !has(messages, message)), ...messages]
})

/**
 * Puts away what another account has left in its fields and on its way, and gives `accountId` back what is its own. The
 * document names its new owner last: if the app ends before that, the next start does all of this again, and nothing is
 * lost or shown to another account.
 */
export const handOverDrafts = async (
  document: DraftsDocument,
  accountId: string,
  stored: ReadonlyArray<QueuedThreadMessage>,
  queue: StoredQueue,
  write: (document: DraftsDocument) => Promise<void>
): Promise<DraftsDocument> => {
  const { accountId: owner, drafts } = document
  const isAnothers = owner !== null && owner !== accountId
  const { [accountId]: own, ...rest } = document.signedOut
  if (!isAnothers && own === undefined) return { ...document, accountId }

  const { drafts: ownDrafts, queuedMessages } = own ?? NOTHING
  const theirs = stored.filter((message) => !has(queuedMessages, message))
  const others = isAnothers ? { ...rest, [owner]: withPutAway(rest[owner] ?? NOTHING, drafts, theirs) } : rest
  if (isAnothers) await write({ ...document, signedOut: { ...others, ...(own && { [accountId]: own }) } })
  const putAway = Object.values(others).flatMap((each) => each.queuedMessages)
  for (const message of stored) if (has(putAway, message)) await queue.remove(message)
  for (const message of queuedMessages) if (!has(stored, message)) await queue.enqueue(message)
  const handedOver = {
    ...document,
    accountId,
    signedOut: others,
    drafts: Object.entries(ownDrafts).reduce(
      (all, [key, draft]) => withDraftBack(all, key, draft),
      isAnothers ? {} : drafts
    )
  }
  await write(handedOver)
  return handedOver
}
