import type { QuickConversationTransfer } from "../store/conversationRows"
import { deleteQuickConversation } from "../store/quickConversations"
import { applyRemoteChanges, quickTransfer } from "../store/sync/remoteChanges"
import { requestQuickSync } from "./quickSync"

// The store notes the change and which computers have to learn of it in one step, so nothing is lost if the app ends
// right after.

/** Deletes a conversation on the phone and on all computers. Rejects if it is still on the phone. */
export const queueQuickDelete = async (id: string): Promise<void> => {
  await deleteQuickConversation(id)
  void requestQuickSync()
}

/** Notes that a computer has taken a conversation into a case, and tells the other computers. */
export const forwardQuickTransfer = async (
  id: string,
  transfer: QuickConversationTransfer
): Promise<void> => {
  await applyRemoteChanges([quickTransfer(id, transfer, { force: true })])
  void requestQuickSync()
}
