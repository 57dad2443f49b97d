import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import { scheduleUnusedComposerAttachmentCleanup } from "../attachments/unusedAttachments"
import {
  resolveAttachmentOnlyText,
  stripAttachmentOnlyText,
  withoutBlankEnds
} from "../delivery/attachmentOnlyText"
import { modelSelectionsEqual } from "../queue/deliveryRules"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../queue/queuedThreadMessage"
import {
  holdEditingQueuedMessage,
  isBeingEdited,
  queuedMessagesAtom,
  releaseEditingQueuedMessage,
  threadOutboxManager
} from "../queue/threadOutboxManager"
import { type ComposerDraft, isComposerDraftEmpty } from "./composerDraft"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "./composerDrafts"
import { withAttachments, withSettings, withText } from "./draftChanges"
import { pendingTaskDraftKey, pendingTaskOfDraft } from "./draftKeys"
import { clearComposerDraft } from "./draftOperations"

// A task that waits for its computer is changed in a draft of its own, and written into the queue when its editor closes.

export const queuedTask = (id: MessageId): QueuedThreadMessage | undefined =>
  flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)).find(
    ({ creation, messageId }) => messageId === id && creation !== undefined
  )

/**
 * Changes a task where it waits, and deletes what nothing needs any more of its files. False if it has gone, or has changed since
 * that revision.
 */
export const updateQueuedTask = async (task: QueuedThreadMessage, revision?: number): Promise<boolean> => {
  const { attachments = [] } = queuedTask(task.messageId) ?? {}
  const isUpdated = await threadOutboxManager.update(task, revision)
  if (isUpdated) scheduleUnusedComposerAttachmentCleanup(attachments)
  return isUpdated
}

/** Writes the task into its own draft. An edit that could not be saved the last time is still there, and stays. */
export const showInDraft = (task: QueuedThreadMessage): void => {
  const { attachments, createdAt, creation, environmentId, messageId } = task
  const { interactionMode, modelSelection, runtimeMode } = task
  const key = pendingTaskDraftKey(messageId)
  if (creation === undefined || !isComposerDraftEmpty(getComposerDraftSnapshot(key))) return
  const project = { environmentId, projectId: creation.projectId, createdAt }
  const text = stripAttachmentOnlyText(task.text, attachments.length)
  composerDrafts.change((drafts) =>
    withSettings(
      withAttachments(withText(drafts, key, text), key, () => attachments),
      key,
      { interactionMode, modelSelection, runtimeMode, project }
    )
  )
}

/** The task as it was changed, or null. Its text is empty if the user has deleted everything. */
const buildPendingTaskEdit = (
  queued: QueuedThreadMessage,
  draft: ComposerDraft
): QueuedThreadMessage | null => {
  if (isComposerDraftEmpty(draft)) return null
  const text = resolveAttachmentOnlyText(draft.text, draft.attachments.length)
  const edit = {
    ...queued,
    text,
    attachments: draft.attachments,
    ...(draft.modelSelection && { modelSelection: draft.modelSelection }),
    ...(draft.runtimeMode && { runtimeMode: draft.runtimeMode }),
    ...(draft.interactionMode && { interactionMode: draft.interactionMode })
  }
  const isSameModel =
    edit.modelSelection === queued.modelSelection ||
    (edit.modelSelection !== undefined &&
      queued.modelSelection !== undefined &&
      modelSelectionsEqual(edit.modelSelection, queued.modelSelection))
  const isSame =
    text === withoutBlankEnds(queued.text) &&
    edit.attachments.length === queued.attachments.length &&
    edit.attachments.every(({ id }, index) => id === queued.attachments[index]?.id) &&
    isSameModel &&
    edit.runtimeMode === queued.runtimeMode &&
    edit.interactionMode === queued.interactionMode
  return isSame ? null : edit
}

/**
 * What was changed is in the queue when this gives true. If it gives false or rejects, the edit waits in the task's own draft.
 * False means that everything was deleted there: the user has yet to write what is to be sent, or to delete the task.
 */
export const savePendingTaskEdit = async (messageId: MessageId): Promise<boolean> => {
  const draftKey = pendingTaskDraftKey(messageId)
  for (;;) {
    const task = queuedTask(messageId)
    const changed = task && buildPendingTaskEdit(task, getComposerDraftSnapshot(draftKey))
    if (changed?.text === "") return false
    const edit = changed && { ...changed, sentFrom: composerDrafts.sentFrom(draftKey) }
    // If the task has changed meanwhile, the edit is applied again to its current state.
    if (edit && !(await updateQueuedTask(edit, threadOutboxManager.revisionOf(messageId)))) continue
    scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(draftKey))
    return true
  }
}

/** Whether something was changed in the task and is not in the queue yet. */
export const isTaskChanged = (id: MessageId): boolean => {
  const task = queuedTask(id)
  return (
    task !== undefined &&
    buildPendingTaskEdit(task, getComposerDraftSnapshot(pendingTaskDraftKey(id))) !== null
  )
}

const holdInterruptedEdits = async (load: () => Promise<boolean>): Promise<boolean> => {
  const interrupted = Object.keys(appAtomRegistry.get(composerDraftsAtom)).flatMap((key) => {
    const id = pendingTaskOfDraft(key)
    return id === null || isBeingEdited(id) ? [] : [id]
  })
  interrupted.forEach(holdEditingQueuedMessage)
  const isComplete = await load()
  for (const id of interrupted) {
    if (isTaskChanged(id)) continue
    // A task that could not be read keeps its draft. That of any other says nothing new, and goes.
    if (isComplete || queuedTask(id) !== undefined) await savePendingTaskEdit(id)
    releaseEditingQueuedMessage(id)
  }
  return isComplete
}

let holding: Promise<unknown> = Promise.resolve()

/** To be awaited before a waiting task is opened: until then, its draft may still go because nothing was changed there. */
export const interruptedEditsHeld = (): Promise<unknown> => holding

/**
 * For the start of the app. If it ended while a task was being changed, that may have been in the middle of a sentence: the task is
 * held back until the user has opened it again. `load` reads the queue, and says whether all of it could be read.
 */
export const loadWithInterruptedEdits = (load: () => Promise<boolean>): Promise<boolean> => {
  const held = holdInterruptedEdits(load)
  holding = held.catch(() => undefined)
  return held
}
