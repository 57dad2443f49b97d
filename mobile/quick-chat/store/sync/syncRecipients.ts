import type { Sql } from "../../../platform/storage/databases/databaseInTurns"
import { quickChatDatabase } from "../quickChatDatabase"

// What is known of the computers that conversations are sent to, by their mailboxes.

const { read, write } = quickChatDatabase

/** Stands in place of a turn's id to note that a computer knows that the conversation was deleted, or moved into a case. */
export const CLOSURE = ""

interface Delivered {
  readonly conversationId: string
  readonly recipient: string
  readonly turnIds: ReadonlyArray<string>
  readonly titleUpdatedAt: string
}

/** Notes what a computer has. Without turns and title, it has learned that the conversation was deleted or moved into a case. */
export const markQuickSyncDelivered = async (
  sql: Sql,
  { conversationId, recipient, titleUpdatedAt, turnIds }: Delivered
): Promise<void> => {
  const items = turnIds.length === 0 && titleUpdatedAt === "" ? [CLOSURE] : turnIds
  for (const item of items) {
    await sql.run(
      "INSERT OR IGNORE INTO quick_sync_delivered (conversation_id, recipient, turn_id) VALUES (?, ?, ?)",
      conversationId,
      recipient,
      item
    )
  }
  if (titleUpdatedAt === "") return
  await sql.run(
    `INSERT INTO quick_sync_titles (conversation_id, recipient, title_updated_at) VALUES (?, ?, ?)
     ON CONFLICT (conversation_id, recipient) DO UPDATE SET title_updated_at = excluded.title_updated_at
     WHERE julianday(excluded.title_updated_at) > julianday(title_updated_at)`,
    conversationId,
    recipient,
    titleUpdatedAt
  )
}

export const markQuickSyncRecipient = async (recipient: string, firstSeen = new Date()): Promise<void> => {
  await write((sql) =>
    sql.run(
      "INSERT OR IGNORE INTO quick_sync_recipients (recipient, first_seen_at) VALUES (?, ?)",
      recipient,
      firstSeen.toISOString()
    )
  )
}

/** All computers that were ever paired. One that is paired again has to learn of deletions that it missed. */
export const listQuickSyncRecipients = (): Promise<ReadonlyArray<string>> =>
  read([], async (sql) => {
    const rows = await sql.all<{ readonly recipient: string }>("SELECT recipient FROM quick_sync_recipients")
    return rows.map(({ recipient }) => recipient)
  })

/** Forgets what a computer has. If it is paired again, it gets everything anew. */
export const removeQuickSyncRecipient = (recipient: string): Promise<void> =>
  write(async (sql) => {
    for (const table of [
      "quick_sync_outbox",
      "quick_sync_delivered",
      "quick_sync_titles",
      "quick_sync_abandoned"
    ]) {
      await sql.run(`DELETE FROM ${table} WHERE recipient = ?`, recipient)
    }
  })
