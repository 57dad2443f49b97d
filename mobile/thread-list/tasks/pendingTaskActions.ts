import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import { clearComposerDraftContent } from "../../outbox/drafts/draftOperations"
import { queuedTask } from "../../outbox/drafts/pendingTaskEdits"
import { removeThreadOutboxMessage } from "../../outbox/queue/removeQueuedMessages"
import {
  dispatchingMessageIdsAtom,
  releaseEditingQueuedMessage
} from "../../outbox/queue/threadOutboxManager"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import type { PendingNewTask } from "./pendingNewTasks"

/** The parameters of the screen on which a new task is written. */
export const pendingTaskParameters = (task: PendingNewTask) => ({
  environmentId: task.environmentId,
  projectId: task.projectId,
  ...(task.kind === "draft" ? { draftId: task.draftKey } : { pendingTaskId: task.message.messageId })
})

type WaitingTask = PendingNewTask & { readonly kind: "pending" }

/** True for a task that was sent and not answered yet: it can be held back no more. */
const isGoingOut = (messageId: MessageId): boolean =>
  queuedTask(messageId)?.mayHaveArrived === true &&
  appAtomRegistry.get(dispatchingMessageIdsAtom).has(messageId)

const tellSent = () => showAlert("任务已经发出", "它会在电脑上开始，可以在会话里让助理停下。")

const removeQueued = async (asked: WaitingTask) => {
  const { mayHaveArrived, messageId } = asked.message
  // While the user was asked, the task may have gone out, and even have arrived.
  const message = queuedTask(messageId)
  if (message !== undefined && !isGoingOut(messageId) && message.mayHaveArrived !== mayHaveArrived)
    return confirmDeletePendingTask({ ...asked, message })
  try {
    const isRemoved =
      message !== undefined &&
      (await removeThreadOutboxMessage(message, undefined, () => !isGoingOut(messageId)))
    if (isRemoved) releaseEditingQueuedMessage(messageId)
    else tellSent()
  } catch (error) {
    showAlert("无法删除待发送任务", userFacingErrorText(error, "待发送任务无法移除。"))
  }
}

/** Deletes an unsent task, after the user has confirmed it. */
export const confirmDeletePendingTask = (task: PendingNewTask): void => {
  if (task.kind === "draft") {
    const discard = () => clearComposerDraftContent(task.draftKey, { isDiscarded: true })
    showAlert("放弃草稿？", `草稿 ${task.title} 将被移除。`, [
      { text: "取消", style: "cancel" },
      { text: "放弃", style: "destructive", onPress: discard }
    ])
  } else if (isGoingOut(task.message.messageId)) tellSent()
  else {
    const about = task.message.mayHaveArrived
      ? "可能已经送到电脑。删除后手机不再发送；电脑如果已经收到，仍会照常开始。"
      : "尚未发送，将从发送队列中移除。"
    showAlert("删除待发送任务？", `任务 ${task.title} ${about}`, [
      { text: "取消", style: "cancel" },
      { text: "删除", style: "destructive", onPress: () => void removeQueued(task) }
    ])
  }
}
