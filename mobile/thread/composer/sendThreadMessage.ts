import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { CommandId, MessageId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import { refuseTooMany } from "../../composer/attachments/refuseTooMany"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { resolveAttachmentOnlyText, withoutBlankEnds } from "../../outbox/delivery/attachmentOnlyText"
import { clearThreadSendRejection, recordThreadSendRejection } from "../../outbox/delivery/deliveryCells"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { mergeComposerDraftContent, NOTHING_CHOSEN, turnSettingsOf } from "../../outbox/drafts/draftChanges"
import { clearComposerDraftContent, updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { createdAfter, type QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom, threadOutboxManager } from "../../outbox/queue/threadOutboxManager"
import { uuidv4 } from "../../persistence/identifiers"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { selectedThreadAtom } from "../creation/threadCreationAtom"
import { acknowledgedMessagesAtom } from "../threadAtoms"
import {
  attachmentBlockAtom,
  chosenSettingsAtom,
  isModelUnavailableAtom,
  threadDraftAtom,
  threadDraftKey
} from "./threadDraftAtoms"

const canAnswer = (thread: ScopedThreadRef): boolean => {
  if (!appAtomRegistry.get(isModelUnavailableAtom(thread))) return true
  showAlert("这个模型暂时不可用", "请换一个模型，或在电脑上检查模型设置。")
  return false
}

const newMessage = (
  thread: ScopedThreadRef,
  text: string,
  attachments: ReadonlyArray<DraftComposerAttachment>
): QueuedThreadMessage | null => {
  const shell = appAtomRegistry.get(selectedThreadAtom(thread))
  if (shell === null) return null
  const before = [
    ...(appAtomRegistry.get(queuedMessagesAtom)[threadDraftKey(thread)] ?? []),
    ...appAtomRegistry.get(acknowledgedMessagesAtom(thread))
  ].map(({ createdAt }) => createdAt)
  return {
    ...thread,
    messageId: MessageId.make(uuidv4()),
    commandId: CommandId.make(uuidv4()),
    text,
    attachments,
    // Settings that were not chosen for this message are left out. It then gets those that the conversation has when
    // it arrives: they may change on the computer until then, and this phone may only know old ones.
    ...appAtomRegistry.get(chosenSettingsAtom(thread)),
    projectId: shell.projectId,
    // The computer's clock may be ahead: a question stands below the answer that it follows.
    createdAt: createdAfter([...before, shell.latestUserMessageAt ?? "", shell.updatedAt], Date.now())
  }
}

const reportUnsaved = (key: ScopedThreadKey, error: unknown): void => {
  logFailure("[thread-composer] could not save the queued message", error)
  recordThreadSendRejection(key, userFacingErrorText(error, "无法保存排队消息。"))
}

/**
 * Queues a message with all that was chosen for it, and tells whether it is saved. The choice leaves the field at once: if it
 * stayed there, the next message would undo what is chosen on another device until then.
 */
const enqueue = async (message: QueuedThreadMessage): Promise<boolean> => {
  const key = threadDraftKey(message)
  const saving = threadOutboxManager.enqueue(message)
  updateComposerDraftSettings(key, NOTHING_CHOSEN)
  try {
    await saving
    return true
  } catch (error) {
    reportUnsaved(key, error)
    const chosenSince = turnSettingsOf(getComposerDraftSnapshot(key))
    updateComposerDraftSettings(key, { ...turnSettingsOf(message), ...chosenSince })
    return false
  }
}

/**
 * Queues what stands in the field. The field is read, queued and emptied in one go, so that a second press finds nothing.
 * Null when nothing was sent.
 */
export const sendThreadMessage = (thread: ScopedThreadRef): MessageId | null => {
  const key = threadDraftKey(thread)
  const { attachments, text } = appAtomRegistry.get(threadDraftAtom(thread))
  const sent = resolveAttachmentOnlyText(text, attachments.length)
  if (sent === "" || appAtomRegistry.get(attachmentBlockAtom(thread)) !== null) return null
  if (refuseTooMany(attachments) || !canAnswer(thread)) return null
  const written = newMessage(thread, sent, attachments)
  if (written === null) return null
  const message = { ...written, sentFrom: composerDrafts.sentFrom(key) }

  const saving = enqueue(message)
  clearComposerDraftContent(key, { deferAttachmentCleanup: true })
  clearThreadSendRejection(key)
  void saving.then((isSaved) => {
    if (isSaved) return
    composerDrafts.change((drafts) =>
      mergeComposerDraftContent(drafts, key, { text: withoutBlankEnds(text), attachments })
    )
  })
  return message.messageId
}

/** Sends what was answered on a card and not typed. Null when nothing was sent. */
export const sendThreadText = async (thread: ScopedThreadRef, text: string): Promise<MessageId | null> => {
  const key = threadDraftKey(thread)
  if (text.trim() === "" || !canAnswer(thread)) return null
  const message = newMessage(thread, text.trim(), [])
  if (message === null) return null
  if (!(await enqueue(message))) return null
  clearThreadSendRejection(key)
  return message.messageId
}
