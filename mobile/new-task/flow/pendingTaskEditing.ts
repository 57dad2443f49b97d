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

// A task that waits for its computer can be edited. It is not sent while its editor is open, and the edit is written
// into the queue when that closes.

/** The tasks whose editors are open. */
const open = new Set<MessageId>()

/** Opens a queued task. Null when it is on its way, or has gone. */
export const beginEditingPendingTask = (messageId: MessageId): QueuedThreadMessage | null => {
  const task = queuedTask(messageId)
  if (task === undefined || appAtomRegistry.get(dispatchingMessageIdsAtom).has(messageId)) return null
  showInDraft(task)
  open.add(messageId)
  holdEditingQueuedMessage(messageId)
  return task
}

/**
 * Closes the editor. The task is held back until the files that were chosen for it have been read. When this resolves, what was
 * changed is in the queue. If the disk is full or nothing is left of the task, the edit waits in the task's own draft, and the task
 * stays held back.
 */
export const leaveEditingPendingTask = async (messageId: MessageId): Promise<void> => {
  open.delete(messageId)
  if (!isBeingEdited(messageId)) return
  const draftKey = pendingTaskDraftKey(messageId)
  // A cloud drive may take forever to hand a file out. The lawyer can open the task again and stop waiting for it.
  if (isPickingFor(draftKey)) showTopToast("附件还没读完，读完后任务才会发出", 4000)
  await untilPicked(draftKey)
  if (open.has(messageId)) return
  try {
    if (await savePendingTaskEdit(messageId)) releaseEditingQueuedMessage(messageId)
  } catch (error) {
    logFailure("[pending-task] failed to save edits on leave", error)
  }
}

/**
 * To be called when the lawyer has not left the editor, but no longer sees it: another screen covers it, such as a notification's, or
 * the system has closed the app's window. A task in which something was changed is held back until she has opened the editor again and
 * left it: she may be in the middle of a sentence.
 */
export const coverEditedPendingTask = async (messageId: MessageId): Promise<void> => {
  if (!isTaskChanged(messageId) && !isPickingFor(pendingTaskDraftKey(messageId)))
    await leaveEditingPendingTask(messageId)
}
