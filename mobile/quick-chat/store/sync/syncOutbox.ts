import { quickChatDatabase } from "../quickChatDatabase"
import { abandoning } from "../quickChatTables"
import { outboxEntries, type OutboxRow, type QuickSyncOutboxEntry, writeQuickSyncOutbox } from "./outboxRows"

// What is changed here may be gone meanwhile: a deleted conversation takes along whatever waited of it.

const { read, write } = quickChatDatabase

const THIS_ENVELOPE = "envelope_id = ?"
const REMOVE = `DELETE FROM quick_sync_outbox WHERE ${THIS_ENVELOPE}`

/** Those that may be posted by then to one of the recipients, the longest due first. */
export const listDueQuickSyncOutbox = (
  dueBy: string,
  recipients: ReadonlyArray<string>,
  most: number
): Promise<ReadonlyArray<QuickSyncOutboxEntry>> =>
  read([], async (sql) => {
    const rows = await sql.all<OutboxRow>(
      `SELECT * FROM quick_sync_outbox
       WHERE accepted = 0 AND rejected_reason IS NULL AND next_attempt_at <= ?
         AND recipient IN (SELECT value FROM json_each(?))
       ORDER BY next_attempt_at, rowid LIMIT ?`,
      dueBy,
      JSON.stringify(recipients),
      most
    )
    return rows.flatMap(outboxEntries)
  })

/** Those that the mailbox has, by their ids, from the one after that. */
export const listPostedQuickSyncOutbox = (
  after: string,
  most: number
): Promise<ReadonlyArray<QuickSyncOutboxEntry>> =>
  read([], async (sql) => {
    const rows = await sql.all<OutboxRow>(
      "SELECT * FROM quick_sync_outbox WHERE accepted = 1 AND envelope_id > ? ORDER BY envelope_id LIMIT ?",
      after,
      most
    )
    return rows.flatMap(outboxEntries)
  })

/** Unless the conversation was deleted, or moved into another computer's case, while it was sealed. */
export const putQuickSyncOutbox = (entry: QuickSyncOutboxEntry): Promise<void> =>
  write(async (sql) => {
    const conversation = await sql.get(
      `SELECT 1 FROM quick_conversations
       WHERE id = ? AND (transfer_project_id IS NULL OR transfer_owner = ?)`,
      entry.conversationId,
      entry.recipient
    )
    if (conversation !== null) await writeQuickSyncOutbox(sql, entry)
  })

/** Notes how far it is, or what it was sealed into anew. */
export const updateQuickSyncOutbox = (
  envelopeId: string,
  news: Partial<QuickSyncOutboxEntry>
): Promise<void> =>
  write(async (sql) => {
    const row = await sql.get<OutboxRow>(`SELECT * FROM quick_sync_outbox WHERE ${THIS_ENVELOPE}`, envelopeId)
    const [entry] = row === null ? [] : outboxEntries(row)
    if (entry === undefined) return
    await sql.run(REMOVE, envelopeId)
    await writeQuickSyncOutbox(sql, { ...entry, ...news })
  })

export const deleteQuickSyncOutbox = async (envelopeId: string): Promise<void> => {
  await write((sql) => sql.run(REMOVE, envelopeId))
}

/** Gives up what the mailbox will never take: it counts as pending no more, and is not offered again. */
export const abandonQuickSyncOutbox = (envelopeId: string, reason: string): Promise<void> =>
  write(async (sql) => {
    for (const statement of abandoning("?", THIS_ENVELOPE)) await sql.run(statement, reason, envelopeId)
    await sql.run(REMOVE, envelopeId)
  })
