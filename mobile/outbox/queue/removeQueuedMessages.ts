import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import {
  type CleanupOptions,
  scheduleUnusedComposerAttachmentCleanup
} from "../attachments/unusedAttachments"
import { composerDrafts } from "../drafts/composerDrafts"
import { pendingTaskDraftKey } from "../drafts/draftKeys"
import { clearComposerDraft } from "../drafts/draftOperations"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "./queuedThreadMessage"
import { queuedMessagesAtom, threadOutboxManager } from "./threadOutboxManager"

/** Removes the drafts in which these tasks were edited, but for tasks that were queued anew. */
const removeEditorDrafts = async (removed: ReadonlyArray<QueuedThreadMessage>) => {
  if (!removed.some(({ creation }) => creation !== undefined)) return []
  await composerDrafts.ensureLoaded()
  const queued = new Set(
    flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)).map(({ messageId }) => messageId)
  )
  const attachments = removed
    .filter(({ creation, messageId }) => creation !== undefined && !queued.has(messageId))
    .flatMap(({ messageId }) => clearComposerDraft(pendingTaskDraftKey(messageId)))
  await composerDrafts.flush()
  return attachments
}

const cleanUp = async (removed: ReadonlyArray<QueuedThreadMessage>, options: CleanupOptions) => {
  try {
    const ofEditors = await removeEditorDrafts(removed)
    const attachments = [...removed.flatMap((message) => message.attachments), ...ofEditors]
    scheduleUnusedComposerAttachmentCleanup(attachments, options)
  } catch (error) {
    logFailure("[thread-outbox] failed to clean up removed pending task drafts", error)
  }
}

/**
 * Removes a message from the queue. Returns false and changes nothing if the message has changed since that revision, or `guard`
 * forbids it.
 */
export const removeThreadOutboxMessage = async (
  message: QueuedThreadMessage,
  revision?: number,
  guard?: () => boolean,
  options: CleanupOptions = {}
): Promise<boolean> => {
  // On the disk its text may still be in the field, and only the queue tells that it was sent. If the app ended right
  // after the removal, the text would be back in the field, to be sent twice.
  await composerDrafts.flush().catch(() => undefined)
  const removed = await threadOutboxManager.remove(message, revision, guard)
  if (removed === null) return false
  await cleanUp([removed], options)
  return true
}

export const clearThreadOutboxEnvironment = async (environmentId: EnvironmentId): Promise<void> =>
  cleanUp(await threadOutboxManager.clearEnvironment(environmentId), { releaseRemoteUploads: false })
