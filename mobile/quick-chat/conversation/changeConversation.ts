import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { showTopToast } from "../../theme/overlays/topToast"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { quickDeleteConfirmMessage, quickDeleteFromListMessage } from "../conversations/conversationTexts"
import { renameQuickConversation } from "../store/quickTitleChanges"
import { queueQuickDelete } from "../sync/closeConversation"
import { stopQuickTurn } from "../turns/runQuickTurn"
import { requestQuickSyncIfStarted } from "../turns/syncRequester"
import { quickDraftKey } from "./quickDraftKeys"

/** Renames a conversation, and answers whether that worked. If not, the user has been told why. */
export const renameConversation = async (id: string, title: string): Promise<boolean> => {
  try {
    await renameQuickConversation(id, title)
    void requestQuickSyncIfStarted()
    return true
  } catch (error) {
    showTopToast(userFacingErrorText(error, "重命名失败，请重试。"))
    return false
  }
}

const remove = async (id: string): Promise<boolean> => {
  stopQuickTurn(id)
  try {
    await queueQuickDelete(id)
    scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(quickDraftKey(id)))
    return true
  } catch (error) {
    showAlert("无法删除对话", userFacingErrorText(error, "删除失败，请重试。"))
    return false
  }
}

/** Deletes a conversation once the user has confirmed. `onDeleted` is called after that. */
export const askToDelete = (
  // `title` is given if the question is asked in a list, where the user can't see which conversation is meant.
  { id, title }: { readonly id: string; readonly title?: string },
  reachesComputer: boolean,
  onDeleted?: () => void
): void =>
  showAlert(
    "删除对话",
    title === undefined
      ? quickDeleteConfirmMessage(reachesComputer)
      : quickDeleteFromListMessage(title, reachesComputer),
    [
      { text: "取消", style: "cancel" },
      {
        text: "删除",
        style: "destructive",
        onPress: () => void remove(id).then((isDeleted) => isDeleted && onDeleted?.())
      }
    ]
  )
