import { showAlert } from "../../platform/screen/alerts"
import { composerDrafts, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import { fitsIntoDraft, withContent } from "../drafts/draftChanges"
import { restoredNewTaskDraftKey } from "../drafts/draftKeys"
import {
  appendComposerDraftAttachments,
  mergeComposerDraftContent,
  undoComposerDraftMerge,
  updateComposerDraftSettings
} from "../drafts/draftOperations"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../queue/queuedThreadMessage"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import {
  holdEditingQueuedMessage,
  isBeingEdited,
  releaseEditingQueuedMessage,
  threadOutbox
} from "../queue/threadOutbox"
import { stripAttachmentOnlyText } from "./attachmentOnlyText"
import { recordPendingThreadCreationOutcome, recordThreadSendRejection } from "./deliveryCells"

// A message that cannot go where it was to go returns to a field. At every moment it stands in one place, or in both for
// as long as nobody sees it: never in none.

/** The field that a message comes back to. */
export const recoveryDraftKey = (message: QueuedThreadMessage): string =>
  message.creation === undefined
    ? queuedMessageThreadKey(message)
    : restoredNewTaskDraftKey(message.messageId)

const takeSettings = (key: string, message: QueuedThreadMessage): void => {
  const { createdAt, creation, environmentId, interactionMode, modelSelection, runtimeMode } = message
  updateComposerDraftSettings(key, {
    ...(modelSelection && { modelSelection }),
    ...(runtimeMode && { runtimeMode }),
    ...(interactionMode && { interactionMode }),
    ...(creation && {
      project: { environmentId, projectId: creation.projectId, createdAt },
      workspaceSelection: {
        mode: creation.workspaceMode,
        branch: creation.branch,
        worktreePath: creation.worktreePath
      }
    })
  })
}

/**
 * Moves a queued message into a field. False when it has changed meanwhile: then the field is as it was. Rejects when the
 * disk fails, with the field as it was too.
 */
const moveIntoDraft = async (
  message: QueuedThreadMessage,
  key: string,
  text: string,
  guard: () => boolean
): Promise<boolean> => {
  const revision = threadOutbox.revisionOf(message.messageId)
  if (!guard() || !(await threadOutbox.confirmQueued(message))) return false
  await composerDrafts.ensureLoaded()
  const before = getComposerDraftSnapshot(key)
  const endReturn = composerDrafts.beginReturn(message.messageId)
  composerDrafts.change((drafts) => withContent(drafts, key, { text, attachments: message.attachments }))
  takeSettings(key, message)
  const merged = getComposerDraftSnapshot(key)
  let isMoved = false
  try {
    await composerDrafts.flush()
    isMoved = await removeThreadOutboxMessage(message, revision, guard)
  } finally {
    endReturn()
    if (!isMoved) await undoComposerDraftMerge(key, before, merged)
  }
  return isMoved
}

/**
 * - restored: it stands in its field, with the reason
 * - blocked: the field has no room for its attachments
 * - changed: somebody is at it
 */
export type Restored = "restored" | "blocked" | "changed"

export const restoreRejectedQueuedMessage = async (
  message: QueuedThreadMessage,
  reason: string
): Promise<Restored> => {
  const key = recoveryDraftKey(message)
  const threadKey = queuedMessageThreadKey(message)
  await composerDrafts.ensureLoaded()
  if (!fitsIntoDraft(getComposerDraftSnapshot(key), message)) {
    recordThreadSendRejection(threadKey, "请先从草稿中移除附件，再恢复此消息。每条消息最多可包含 8 个附件。")
    return "blocked"
  }
  const text = stripAttachmentOnlyText(message.text, message.attachments.length)
  if (!(await moveIntoDraft(message, key, text, () => !isBeingEdited(message.messageId)))) return "changed"
  if (message.creation === undefined) recordThreadSendRejection(threadKey, reason)
  else recordPendingThreadCreationOutcome({ kind: "failed", message, reason })
  return "restored"
}

/** What was said to a conversation that is gone becomes a new task in its case. */
export const restoreAsNewTask = async (
  message: QueuedThreadMessage,
  projectTitle: string | undefined
): Promise<Restored> => {
  const { environmentId, messageId, projectId } = message
  const key = restoredNewTaskDraftKey(messageId)
  const text = stripAttachmentOnlyText(message.text, message.attachments.length)
  if (projectId !== undefined) {
    updateComposerDraftSettings(key, { project: { environmentId, projectId, createdAt: message.createdAt } })
  }
  if (!(await moveIntoDraft(message, key, text, () => !isBeingEdited(messageId)))) return "changed"
  showAlert(
    "会话已经不在了",
    `还没发出的消息已存为新任务的草稿${projectTitle === undefined ? "" : `（${projectTitle}）`}。`,
    [{ text: "知道了" }]
  )
  return "restored"
}

/** Takes a queued message back to change it. False when that is too late. Rejects with a sentence for the user. */
export const editPendingThreadMessage = async (
  message: QueuedThreadMessage,
  isBeingSent: () => boolean
): Promise<boolean> => {
  const { creation, messageId } = message
  if (creation !== undefined || isBeingSent() || isBeingEdited(messageId)) return false
  const key = queuedMessageThreadKey(message)
  if (!fitsIntoDraft(getComposerDraftSnapshot(key), message)) {
    throw new Error("请先从编辑器中移除附件，再编辑此消息。")
  }
  holdEditingQueuedMessage(messageId)
  try {
    return await moveIntoDraft(message, key, message.text, () => true)
  } finally {
    releaseEditingQueuedMessage(messageId)
  }
}

/**
 * A task whose thread is there already has been taken. What was changed in it since goes into the new thread's field.
 * `deliveredText` is what the thread itself holds. False when the task has changed meanwhile.
 */
export const handOverCreation = async (
  message: QueuedThreadMessage,
  deliveredText: string | null
): Promise<boolean> => {
  const { attachments, messageId } = message
  const guard = () => !isBeingEdited(messageId)
  const revision = threadOutbox.revisionOf(messageId)
  if (!guard()) return true
  if (message.text.trim() !== (deliveredText ?? "").trim()) {
    const key = queuedMessageThreadKey(message)
    await mergeComposerDraftContent(key, {
      text: stripAttachmentOnlyText(message.text, attachments.length),
      attachments: []
    })
    const known = new Set(getComposerDraftSnapshot(key).attachments.map(({ id }) => id))
    appendComposerDraftAttachments(
      key,
      attachments.filter(({ id }) => !known.has(id)),
      { allowOverflow: true }
    )
    await composerDrafts.flush()
  }
  return removeThreadOutboxMessage(message, revision, guard, { releaseRemoteUploads: false })
}
