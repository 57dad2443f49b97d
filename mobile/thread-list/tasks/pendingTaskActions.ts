import { showAlert } from "../../platform/screen/alerts"
import { clearComposerDraftContent } from "../../outbox/drafts/draftOperations"
import { removeThreadOutboxMessage } from "../../outbox/queue/removeQueuedMessages"
import { releaseEditingQueuedMessage } from "../../outbox/queue/threadOutbox"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import type { PendingNewTask } from "./pendingNewTasks"

/** What the screen needs on which a new task is written. */
export const pendingTaskParameters = (task: PendingNewTask) => ({
  environmentId: task.environmentId,
  projectId: task.projectId,
  ...(task.kind === "draft" ? { draftId: task.draftKey } : { pendingTaskId: task.message.messageId })
})

const removeQueued = async ({ message }: PendingNewTask & { readonly kind: "pending" }) => {
  try {
    await removeThreadOutboxMessage(message)
    releaseEditingQueuedMessage(message.messageId)
  } catch (error) {
    showAlert("无法删除待发送任务", userFacingErrorText(error, "待发送任务无法移除。"))
  }
}

/** Deletes an unsent task, after the user has confirmed it. */
export const confirmDeletePendingTask = (task: PendingNewTask): void => {
  if (task.kind === "draft") {
    const discard = () =>
      clearComposerDraftContent(task.draftKey, { clearModelSelection: true, clearWorkspaceSelection: true })
    showAlert("放弃草稿？", `草稿 ${task.title} 将被移除。`, [
      { text: "取消", style: "cancel" },
      { text: "放弃", style: "destructive", onPress: discard }
    ])
  } else {
    showAlert("删除待发送任务？", `任务 ${task.title} 尚未发送，将从发送队列中移除。`, [
      { text: "取消", style: "cancel" },
      { text: "删除", style: "destructive", onPress: () => void removeQueued(task) }
    ])
  }
}
