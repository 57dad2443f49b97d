import { type QuickConversationTransfer, transferFromRow, type TransferRow } from "../conversationRows"
import { quickChatDatabase } from "../quickChatDatabase"
import { CARRIES_CLOSURE } from "./outboxRows"
import { CLOSURE } from "./syncRecipients"

/** The end of a conversation of which a computer has not heard: it was deleted, or moved into a case of another one. */
export type QuickClosure =
  | { readonly conversationId: string; readonly deletedAt: string }
  | { readonly conversationId: string; readonly transfer: QuickConversationTransfer }

/**
 * Oldest first. Leaves out what ended more than a day before the computer was first paired. The extra day allows for clocks that
 * differ.
 */
export const listQuickClosures = (recipient: string, most: number): Promise<ReadonlyArray<QuickClosure>> =>
  quickChatDatabase.read([], async (sql) => {
    const rows = await sql.all<
      TransferRow & { readonly conversation_id: string; readonly deleted_at: string | null }
    >(
      `WITH closed AS (
         SELECT conversation_id, deleted_at, deleted_at AS closed_at, NULL AS transfer_project_id,
           NULL AS transfer_project_title, NULL AS transfer_owner, NULL AS transferred_at
         FROM quick_tombstones
         UNION ALL
         SELECT id, NULL, transferred_at, transfer_project_id, transfer_project_title, transfer_owner, transferred_at
         FROM quick_conversations WHERE transfer_project_id IS NOT NULL
       )
       SELECT closed.* FROM closed JOIN quick_sync_recipients AS computer ON computer.recipient = ?
       WHERE julianday(closed_at) > julianday(first_seen_at) - 1
         AND transfer_owner IS NOT computer.recipient
         AND NOT EXISTS (SELECT 1 FROM quick_sync_delivered AS delivered
           WHERE delivered.conversation_id = closed.conversation_id AND delivered.recipient = computer.recipient
             AND turn_id = '${CLOSURE}')
         AND NOT EXISTS (SELECT 1 FROM quick_sync_abandoned AS abandoned
           WHERE abandoned.conversation_id = closed.conversation_id AND abandoned.recipient = computer.recipient
             AND item_type = 'closure')
         AND closed.conversation_id NOT IN (SELECT conversation_id FROM quick_sync_outbox
           WHERE recipient = computer.recipient AND ${CARRIES_CLOSURE})
       ORDER BY closed_at LIMIT ?`,
      recipient,
      most
    )
    return rows.flatMap(
      ({ conversation_id: conversationId, deleted_at: deletedAt, ...row }): Array<QuickClosure> => {
        if (deletedAt !== null) return [{ conversationId, deletedAt }]
        const transfer = transferFromRow(row)
        return transfer === null ? [] : [{ conversationId, transfer }]
      }
    )
  })
