import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { showAlert } from "../../platform/screen/alerts"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { dispatchingMessageIdsAtom } from "../queue/threadOutbox"
import { editPendingThreadMessage } from "./giveBack"

/** For a press: puts a waiting message back into its field to be edited. Tells whether it is there. */
export const takeBackMessage = async (message: QueuedThreadMessage): Promise<boolean> => {
  const isBeingSent = () => appAtomRegistry.get(dispatchingMessageIdsAtom).has(message.messageId)
  try {
    return await editPendingThreadMessage(message, isBeingSent)
  } catch (error) {
    showAlert("无法编辑消息", userFacingErrorText(error, "请重试。"))
    return false
  }
}
