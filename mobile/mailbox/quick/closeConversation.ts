import { applyQuickTransfer } from "../../quick-chat/store/sync/remoteChanges"
import type { QuickConversationTransfer } from "../../quick-chat/store/conversationRows"
import { deleteQuickConversation } from "../../quick-chat/store/quickConversations"
import { sealDeletion, sealTransfer } from "./closingPackets"
import { requestQuickSync } from "./quickSync"
import { failureReason } from "./syncPass"

/** Deletes it here, also when the computers cannot be told. Rejects when it is still there. */
export const queueQuickDelete = async (id: string): Promise<void> => {
  const now = new Date()
  const entries = await sealDeletion(id, now.toISOString()).catch((error: unknown) => {
    console.warn(`[quick-chat] 快速问答删除包未生成：${failureReason(error)}`)
    return []
  })
  await deleteQuickConversation(id, now, entries)
  void requestQuickSync()
}

/** A computer has taken it into a case. The others learn where it went. */
export const noteQuickTransfer = async (
  id: string,
  transfer: QuickConversationTransfer,
  ownerLabel: string | undefined
): Promise<void> => {
  const entries = await sealTransfer(id, transfer, ownerLabel, [transfer.ownerMailboxId])
  await applyQuickTransfer(id, transfer, { force: true, entries })
  void requestQuickSync()
}
