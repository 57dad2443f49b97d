import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { clearPendingThreadCreationOutcome } from "../../outbox/delivery/deliveryCells"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { restoredNewTaskDraftKey } from "../../outbox/drafts/draftKeys"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"

/** Adds what was typed while the task was on its way to what came back of it. Rejects when that cannot be saved. */
const recoverFailedThreadDraft = async ({
  environmentId,
  messageId,
  threadId
}: QueuedThreadMessage): Promise<void> => {
  const typedKey = scopedThreadKey(environmentId, threadId)
  const restoredKey = restoredNewTaskDraftKey(messageId)
  const { attachments, text } = getComposerDraftSnapshot(typedKey)
  if (text === "" && attachments.length === 0) return
  composerDrafts.move(typedKey, restoredKey)
  await composerDrafts.flush()
}

/** Takes a task that could not begin back to be changed. Null when it has to stay where it is. */
export const takeBackFailedTask = async (message: QueuedThreadMessage) => {
  const { creation, environmentId, messageId, threadId } = message
  if (creation === undefined) return null
  try {
    await recoverFailedThreadDraft(message)
  } catch (error) {
    showAlert("无法恢复草稿", userFacingErrorText(error, "请重试。"))
    return null
  }
  clearPendingThreadCreationOutcome(scopedThreadKey(environmentId, threadId))
  return {
    draftId: restoredNewTaskDraftKey(messageId),
    environmentId,
    projectId: creation.projectId
  }
}
