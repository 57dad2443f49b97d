import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { type ComposerDraft, isComposerDraftEmpty } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withAttachments, withSettings, withText } from "../../outbox/drafts/draftChanges"
import { pendingTaskDraftKey } from "../../outbox/drafts/draftKeys"
import { removeComposerDraft } from "../../outbox/drafts/draftOperations"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import {
  dispatchingMessageIdsAtom,
  holdEditingQueuedMessage,
  queuedMessagesAtom,
  releaseEditingQueuedMessage,
  threadOutbox
} from "../../outbox/queue/threadOutbox"
import { type NewTaskPlace, newTaskPlace, setNewTaskPlace } from "./newTaskFlow"

// A task that waits for its computer can be changed. While it is open nobody sends it; what was changed is written into
// the queue when its editor closes.

const queuedTask = (id: MessageId): QueuedThreadMessage | undefined =>
  flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)).find(
    ({ creation, messageId }) => messageId === id && creation !== undefined
  )

const sameModel = (a: ModelSelection | undefined, b: ModelSelection | undefined): boolean =>
  a?.instanceId === b?.instanceId &&
  a?.model === b?.model &&
  JSON.stringify(a?.options ?? null) === JSON.stringify(b?.options ?? null)

/** The task as it was changed. Null when it was not, or nothing would be left of it. */
const buildPendingTaskEdit = (
  queued: QueuedThreadMessage,
  draft: ComposerDraft
): QueuedThreadMessage | null => {
  const text = draft.text.trim()
  if (text === "") return null
  const edit = {
    ...queued,
    text,
    attachments: draft.attachments,
    ...(draft.modelSelection && { modelSelection: draft.modelSelection }),
    ...(draft.runtimeMode && { runtimeMode: draft.runtimeMode }),
    ...(draft.interactionMode && { interactionMode: draft.interactionMode })
  }
  const isSame =
    text === queued.text.trim() &&
    edit.attachments.length === queued.attachments.length &&
    edit.attachments.every(({ id }, index) => id === queued.attachments[index]?.id) &&
    sameModel(edit.modelSelection, queued.modelSelection) &&
    edit.runtimeMode === queued.runtimeMode &&
    edit.interactionMode === queued.interactionMode
  return isSame ? null : edit
}

/** The task that is open, and where the user was before. */
let editing: { readonly messageId: MessageId; readonly before: NewTaskPlace } | null = null

/** Opens a queued task. Null when it is on its way, or has gone. */
export const beginEditingPendingTask = (messageId: MessageId): QueuedThreadMessage | null => {
  const task = queuedTask(messageId)
  if (task?.creation === undefined || appAtomRegistry.get(dispatchingMessageIdsAtom).has(messageId))
    return null
  const { createdAt, environmentId, interactionMode, modelSelection, runtimeMode } = task
  const { projectId } = task.creation
  const draftKey = pendingTaskDraftKey(messageId)
  // What could not be saved the last time is still there.
  if (isComposerDraftEmpty(getComposerDraftSnapshot(draftKey))) {
    composerDrafts.change((drafts) =>
      withSettings(
        withAttachments(withText(drafts, draftKey, task.text), draftKey, () => task.attachments),
        draftKey,
        { interactionMode, modelSelection, runtimeMode, project: { environmentId, projectId, createdAt } }
      )
    )
  }
  editing = { messageId, before: editing?.before ?? newTaskPlace() }
  setNewTaskPlace({ draftKey, environmentId, projectId })
  holdEditingQueuedMessage(messageId)
  return task
}

const removePendingTaskDraft = (draftKey: string) =>
  scheduleUnusedComposerAttachmentCleanup(removeComposerDraft(draftKey))

const saveEdit = async (messageId: MessageId, draftKey: string): Promise<void> => {
  for (;;) {
    const task = queuedTask(messageId)
    const edit = task && buildPendingTaskEdit(task, getComposerDraftSnapshot(draftKey))
    if (!edit) return
    // Another hand may have changed the task meanwhile: then the edit goes onto what that has made of it.
    if (await threadOutbox.update(edit, threadOutbox.revisionOf(messageId))) {
      return scheduleUnusedComposerAttachmentCleanup(task.attachments)
    }
  }
}

/** Closes the editor. What was changed is in the queue when this resolves; else it waits in the task's own draft. */
export const leaveEditingPendingTask = async (): Promise<void> => {
  if (editing === null) return
  const { before, messageId } = editing
  editing = null
  setNewTaskPlace(before)
  const draftKey = pendingTaskDraftKey(messageId)
  try {
    await saveEdit(messageId, draftKey)
    removePendingTaskDraft(draftKey)
  } catch (error) {
    console.warn("[pending-task] failed to save edits on leave", error)
  } finally {
    releaseEditingQueuedMessage(messageId)
  }
}

/** The open task was sent anew with what stands in its editor: nothing is left to save. */
export const finishEditingPendingTask = (): void => {
  if (editing === null) return
  const { before, messageId } = editing
  editing = null
  setNewTaskPlace(before)
  removePendingTaskDraft(pendingTaskDraftKey(messageId))
  releaseEditingQueuedMessage(messageId)
}

/** The task that is open, as it is queued. */
export const editedPendingTask = (): QueuedThreadMessage | undefined =>
  editing === null ? undefined : queuedTask(editing.messageId)
