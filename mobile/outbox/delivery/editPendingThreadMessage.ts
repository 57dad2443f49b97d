import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../queue/queuedThreadMessage"
import {
  dispatchingMessageIdsAtom,
  queuedMessagesAtom,
  threadOutboxManager
} from "../queue/threadOutboxManager"
import { takeBackIntoField } from "./giveBack"

/** The message as it is queued now. While the user is asked, it may be sent again, and become another record. */
const asQueuedNow = ({ messageId }: QueuedThreadMessage): QueuedThreadMessage | undefined =>
  flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)).find(
    (each) => each.messageId === messageId
  )

const takeBackNow = async (asked: QueuedThreadMessage): Promise<boolean> => {
  const message = asQueuedNow(asked)
  if (message === undefined) return false
  if (appAtomRegistry.get(dispatchingMessageIdsAtom).has(message.messageId)) return false
  try {
    const result = await takeBackIntoField(message)
    if (result === "blocked") showAlert("无法编辑消息", "请先从编辑器中移除附件，再编辑此消息。")
    return result === "restored"
  } catch (error) {
    showAlert("无法编辑消息", userFacingErrorText(error, "请重试。"))
    return false
  }
}

/** Puts the message back into its field once the computer says that it does not have it, also after a restart. */
const waitForAnswer = async (asked: QueuedThreadMessage): Promise<void> => {
  for (let message = asQueuedNow(asked); message !== undefined; message = asQueuedNow(asked)) {
    const revision = threadOutboxManager.revisionOf(message.messageId)
    const wanted = { ...message, isWantedBack: true }
    if (await threadOutboxManager.update(wanted, revision, { evenUnsaved: true })) return
  }
}

/** Puts a waiting message back into its field when the user wants to edit it. Resolves to whether it is there now. */
export const editPendingThreadMessage = async (message: QueuedThreadMessage): Promise<boolean> => {
  if (message.mayHaveArrived !== true) return takeBackNow(message)
  return new Promise((resolve) =>
    showAlert(
      "这条消息可能已经送到电脑",
      "现在取回再发，助理可能会收到两次。也可以等电脑答复：它没有收到，消息才回到输入框。",
      [
        { text: "取消", style: "cancel", onPress: () => resolve(false) },
        { text: "现在取回", onPress: () => resolve(takeBackNow(message)) },
        { text: "等答复", onPress: () => resolve(waitForAnswer(message).then(() => false)) }
      ]
    )
  )
}
