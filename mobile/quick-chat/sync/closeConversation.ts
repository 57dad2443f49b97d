import type { QuickConversationTransfer } from "../store/conversationRows"
import { deleteQuickConversation } from "../store/quickConversations"
import { applyRemoteChanges, quickTransfer } from "../store/sync/remoteChanges"
import { requestQuickSync } from "./quickSync"

// The store notes the change and which computers have to learn of it in one step, so nothing is lost if the app ends
// right after.

/** Deletes it everywhere. Rejects when it is still there. */
export const queueQuickDelete = async (id: string): Promise<void> => {
  await deleteQuickConversation(id)
  void requestQuickSync()
}

/** A computer has taken it into a case. The others learn where it went. */
export const forwardQuickTransfer = async (
  id: string,
  transfer: QuickConversationTransfer
): Promise<void> => {
  await applyRemoteChanges([quickTransfer(id, transfer, { force: true })])
  void requestQuickSync()
}
