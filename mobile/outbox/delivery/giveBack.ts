import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ThreadId } from "@quarnix/contracts/identifiers"
import { showAlert } from "../../platform/screen/alerts"
import { cutText } from "../../theme/text/cutText"
import { isComposerDraftEmpty } from "../drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import {
  chosenLast,
  type DraftContent,
  type DraftSettings,
  fitsIntoDraft,
  mergeComposerDraftContent,
  turnSettingsOf,
  withSettings
} from "../drafts/draftChanges"
import { newTaskDraftKey, restoredNewTaskDraftKey } from "../drafts/draftKeys"
import { undoComposerDraftMerge } from "../drafts/draftOperations"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../queue/queuedThreadMessage"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import {
  holdEditingQueuedMessage,
  isBeingEdited,
  queuedMessagesAtom,
  releaseEditingQueuedMessage,
  threadOutboxManager
} from "../queue/threadOutboxManager"
import { stripAttachmentOnlyText } from "./attachmentOnlyText"
import { recordPendingThreadCreationOutcome, recordThreadSendRejection } from "./deliveryCells"
import { wasThreadInView } from "./threadsInView"
import { deriveThreadTitleFromPrompt } from "./threadTitle"

// A message that cannot be delivered returns to a field. It is written there before it leaves the queue, so that it is
// never in neither of them.

/** The field that a message comes back to. */
export const recoveryDraftKey = (message: QueuedThreadMessage): string =>
  message.creation === undefined
    ? queuedMessageThreadKey(message)
    : restoredNewTaskDraftKey(message.messageId)

/**
 * The settings for a field that will begin a new conversation: in addition to the turn's settings, the case and the place where
 * the task runs.
 */
const taskSettingsOf = (message: QueuedThreadMessage): DraftSettings => {
  const { createdAt, creation, environmentId } = message
  const projectId = creation?.projectId ?? message.projectId
  return {
    ...turnSettingsOf(message),
    ...(projectId && { project: { environmentId, projectId, createdAt } }),
    ...(creation && {
      workspaceSelection: {
        mode: creation.workspaceMode,
        branch: creation.branch,
        worktreePath: creation.worktreePath,
        ...(creation.startFromOrigin !== undefined && { startFromOrigin: creation.startFromOrigin })
      }
    })
  }
}

/** What goes back, and into which field. */
interface Return extends DraftContent {
  readonly key: string
  /** True if the computer has the message already, so that only later changes go back. They are put even into a full field. */
  readonly isTaken?: boolean
}

/**
 * - restored: it stands in its field
 * - blocked: the field has no room for its attachments
 * - changed: the message was edited or removed meanwhile
 */
export type Restored = "restored" | "blocked" | "changed"

/**
 * What is chosen in the field once the message is there. In a conversation, what the lawyer has chosen last counts, in the field
 * or for a later message that still waits, and not what she had chosen for this message.
 */
const settingsIn = (key: string, message: QueuedThreadMessage): DraftSettings => {
  const threadKey = queuedMessageThreadKey(message)
  if (key !== threadKey) return taskSettingsOf(message)
  const waiting = appAtomRegistry.get(queuedMessagesAtom)[threadKey] ?? []
  return chosenLast([...waiting, getComposerDraftSnapshot(key)])
}

/** Moves a queued message into a field. Unless it is restored the field is as it was, also when the disk fails. */
const moveIntoDraft = async (
  message: QueuedThreadMessage,
  { attachments, isTaken = false, key, text }: Return,
  guard: () => boolean
): Promise<Restored> => {
  const revision = threadOutboxManager.revisionOf(message.messageId)
  if (!guard() || !(await threadOutboxManager.confirmQueued(message))) return "changed"
  await composerDrafts.ensureLoaded()
  // Nothing may be awaited between this check and the change: the field could fill up meanwhile.
  const before = getComposerDraftSnapshot(key)
  if (!isTaken && !fitsIntoDraft(before, { attachments })) return "blocked"
  const settings = settingsIn(key, message)
  const endReturn = composerDrafts.beginReturn(message.messageId, key)
  composerDrafts.change((drafts) =>
    withSettings(mergeComposerDraftContent(drafts, key, { text, attachments }), key, settings)
  )
  const merged = getComposerDraftSnapshot(key)
  let isMoved = false
  try {
    await composerDrafts.flush()
    // The uploads stay on the computer: the field refers to them now, or the thread that has taken the message.
    isMoved = await removeThreadOutboxMessage(message, revision, guard, { releaseRemoteUploads: false })
  } finally {
    endReturn()
    if (!isMoved) await undoComposerDraftMerge(key, before, merged)
  }
  return isMoved ? "restored" : "changed"
}

/** The content that the user has written, without the text that was added to a message with files only. */
const contentOf = ({ attachments, text }: QueuedThreadMessage): DraftContent => ({
  attachments,
  text: stripAttachmentOnlyText(text, attachments.length)
})

const notBeingEdited =
  ({ messageId }: QueuedThreadMessage) =>
  () =>
    !isBeingEdited(messageId)

/** A conversation that has just been begun is on the screen by then, also on a slow phone. */
const OPENS_WITHIN_MS = 5000

/**
 * Tells the user in an alert why a message was refused. She may be doing something else by now, because the message had to wait
 * for its computer.
 */
const tellOfRefusal = ({ creation, text }: QueuedThreadMessage, reason: string): void => {
  const words = cutText(deriveThreadTitleFromPrompt(text), 20)
  const place = creation === undefined ? "已放回它所在会话的输入框" : "已存为新任务的草稿"
  showAlert(`“${words}”没有发出`, `${reason}\n内容${place}。`)
}

const NO_ROOM = "请先从草稿中移除附件，再恢复此消息。每条消息最多可包含 8 个附件。"

export const restoreRejectedQueuedMessage = async (
  message: QueuedThreadMessage,
  reason: string
): Promise<Restored> => {
  const isTask = message.creation !== undefined
  const threadKey = queuedMessageThreadKey(message)
  const result = await moveIntoDraft(
    message,
    { key: recoveryDraftKey(message), ...contentOf(message) },
    notBeingEdited(message)
  )
  if (result === "blocked") {
    if (isTask) showAlert("无法恢复消息", NO_ROOM)
    else recordThreadSendRejection(threadKey, NO_ROOM)
  }
  if (result === "restored") {
    if (isTask) recordPendingThreadCreationOutcome({ kind: "failed", message, reason })
    else recordThreadSendRejection(threadKey, reason)
    const since = Date.now()
    setTimeout(() => {
      if (!wasThreadInView(threadKey, since)) tellOfRefusal(message, reason)
    }, OPENS_WITHIN_MS)
  }
  return result
}

/** The draft that collects everything unsent that was written to a conversation, once that is gone. */
export const goneThreadDraftKey = (threadId: ThreadId): string => newTaskDraftKey(`restored-${threadId}`)

export const tellOfNewTask = (what: string, caseTitle: string | undefined): void =>
  showAlert(what, `还没发出的内容已存为新任务的草稿${caseTitle === undefined ? "" : `（${caseTitle}）`}。`)

/**
 * Makes one new task of all messages to a conversation that is gone, in the same case. A task whose case is gone goes
 * back into a draft. `what` is said of the conversation.
 */
export const restoreAsNewTask = async (
  message: QueuedThreadMessage,
  projectTitle: string | undefined,
  what: string
): Promise<Restored> => {
  const { creation, messageId, threadId } = message
  const back = (key: string) =>
    moveIntoDraft(message, { key, ...contentOf(message) }, notBeingEdited(message))
  const shared = creation === undefined ? goneThreadDraftKey(threadId) : recoveryDraftKey(message)
  const isFirst = isComposerDraftEmpty(getComposerDraftSnapshot(shared))
  let result = await back(shared)
  if (result === "blocked") result = await back(restoredNewTaskDraftKey(messageId))
  if (result === "restored" && isFirst) {
    tellOfNewTask(
      creation === undefined ? what : "电脑上已没有这个案件",
      projectTitle ?? creation?.projectTitle
    )
  }
  return result
}

/** Puts a queued message back into its field, as it was sent, to be changed. It is not sent meanwhile. */
export const takeBackIntoField = async (message: QueuedThreadMessage): Promise<Restored> => {
  const { attachments, creation, messageId, text } = message
  if (creation !== undefined || isBeingEdited(messageId)) return "changed"
  const key = queuedMessageThreadKey(message)
  holdEditingQueuedMessage(messageId)
  try {
    return await moveIntoDraft(message, { key, text, attachments }, () => true)
  } finally {
    releaseEditingQueuedMessage(messageId)
  }
}

/** Puts back a message that the user wants back, once the computer has said that it does not have it. */
export const returnWanted = async (message: QueuedThreadMessage): Promise<Restored> => {
  const result = await takeBackIntoField(message)
  if (result === "blocked") recordThreadSendRejection(queuedMessageThreadKey(message), NO_ROOM)
  return result
}

/** What was changed in a message after the computer had taken it. */
const changedSince = (message: QueuedThreadMessage): DraftContent => {
  const { attachments, sentAs, text } = message
  if (sentAs === undefined) return { text: "", attachments: [] }
  return {
    text: text.trim() === sentAs.text.trim() ? "" : contentOf(message).text,
    attachments: attachments.filter(({ id }) => !sentAs.attachmentIds.includes(id))
  }
}

/**
 * For a message that turns out to be on the computer although its answer was lost or came late. Only what was changed
 * since goes into the thread's field. False when it has changed again meanwhile.
 */
export const settleDelivered = async (message: QueuedThreadMessage): Promise<boolean> => {
  const guard = notBeingEdited(message)
  const changed = changedSince(message)
  if (changed.text === "" && changed.attachments.length === 0) {
    const revision = threadOutboxManager.revisionOf(message.messageId)
    return removeThreadOutboxMessage(message, revision, guard, { releaseRemoteUploads: false })
  }
  const key = queuedMessageThreadKey(message)
  const back = { key, ...changed, isTaken: true }
  return (await moveIntoDraft(message, back, guard)) === "restored"
}
