import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import { isPickingFor, untilPicked } from "../../composer/attachments/pickInto"
import { pendingTaskDraftKey } from "../../outbox/drafts/draftKeys"
import {
  isTaskChanged,
  queuedTask,
  savePendingTaskEdit,
  showInDraft
} from "../../outbox/drafts/pendingTaskEdits"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import {
  dispatchingMessageIdsAtom,
  holdEditingQueuedMessage,
  isBeingEdited,
  releaseEditingQueuedMessage
} from "../../outbox/queue/threadOutboxManager"
import { showTopToast } from "../../theme/overlays/topToast"
import { type NewTaskPlace, newTaskPlace, setNewTaskPlace } from "./newTaskFlow"

// A task that waits for its computer can be edited. It is not sent while its editor is open, and the edit is written
// into the queue when that closes.

/** The task that is open, and where the user was before. */
let editing: { readonly messageId: MessageId; readonly before: NewTaskPlace } | null = null

/** Opens a queued task. Null when it is on its way, or has gone. */
export const beginEditingPendingTask = (messageId: MessageId): QueuedThreadMessage | null => {
  const task = queuedTask(messageId)
  if (task?.creation === undefined || appAtomRegistry.get(dispatchingMessageIdsAtom).has(messageId))
    return null
  showInDraft(task)
  editing = { messageId, before: editing?.before ?? newTaskPlace() }
  setNewTaskPlace({
    draftKey: pendingTaskDraftKey(messageId),
    environmentId: task.environmentId,
    projectId: task.creation.projectId
  })
  holdEditingQueuedMessage(messageId)
  return task
}

const isOpen = (messageId: MessageId): boolean => editing?.messageId === messageId

/** What is written from now on is not written into this task. */
const stepOut = (messageId: MessageId): void => {
  if (editing?.messageId !== messageId) return
  const { before } = editing
  editing = null
  // A question may have been begun above the editor, and is written elsewhere.
  if (newTaskPlace().draftKey === pendingTaskDraftKey(messageId)) setNewTaskPlace(before)
}

/**
 * Closes the editor. The task is held back until the files that were chosen for it have been read. When this resolves, what was
 * changed is in the queue. If the disk is full or nothing is left of the task, the edit waits in the task's own draft, and the task
 * stays held back.
 */
export const leaveEditingPendingTask = async (messageId = editing?.messageId): Promise<void> => {
  if (messageId === undefined || !isBeingEdited(messageId)) return
  stepOut(messageId)
  const draftKey = pendingTaskDraftKey(messageId)
  // A cloud drive may take forever to hand a file out. The lawyer can open the task again and stop waiting for it.
  if (isPickingFor(draftKey)) showTopToast("附件还没读完，读完后任务才会发出", 4000)
  await untilPicked(draftKey)
  if (isOpen(messageId)) return
  try {
    if (await savePendingTaskEdit(messageId)) releaseEditingQueuedMessage(messageId)
  } catch (error) {
    logFailure("[pending-task] failed to save edits on leave", error)
  }
}

/**
 * To be called when another screen covers the editor, such as a notification's. A task in which something was changed is held
 * back until the lawyer returns to the editor or closes it: she may be in the middle of a sentence.
 */
export const coverEditedPendingTask = async (messageId: MessageId): Promise<void> => {
  if (!isOpen(messageId)) return
  if (isPendingTaskUnchanged() && !isPickingFor(pendingTaskDraftKey(messageId)))
    return leaveEditingPendingTask(messageId)
  stepOut(messageId)
}

/** The task that is open, as it is queued. */
export const editedPendingTask = (): QueuedThreadMessage | undefined =>
  editing === null ? undefined : queuedTask(editing.messageId)

/** Whether the open task has not been changed. It may then be sent while it is open. */
export const isPendingTaskUnchanged = (): boolean => {
  const task = editedPendingTask()
  return task !== undefined && !isTaskChanged(task.messageId)
}
