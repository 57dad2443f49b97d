import type { Sql } from "../../../platform/storage/databases/databaseInTurns"
import { quickChatDatabase } from "../quickChatDatabase"
import { abandoning } from "../quickChatTables"
import {
  CARRIES_CLOSURE,
  outboxEntries,
  type OutboxRow,
  type QuickSyncOutboxEntry,
  writeQuickSyncOutbox
} from "./outboxRows"
import { markQuickSyncDelivered } from "./syncRecipients"

// An entry may be gone by the time it is changed, because deleting a conversation deletes its entries. Changes are written
// together: one transaction for many takes hardly longer than for one.

const { read, write } = quickChatDatabase

const THIS_ENVELOPE = "envelope_id = ?"
const REMOVE = `DELETE FROM quick_sync_outbox WHERE ${THIS_ENVELOPE}`

/**
 * The entries for these recipients that are due at `dueBy`, the longest due first. One that is to wait until after `latest`
 * was put off by a clock that was ahead, and is due too.
 */
export const listDueQuickSyncOutbox = (
  dueBy: string,
  latest: string,
  recipients: ReadonlyArray<string>,
  most: number
): Promise<ReadonlyArray<QuickSyncOutboxEntry>> =>
  read([], async (sql) => {
    const rows = await sql.all<OutboxRow>(
      `SELECT * FROM quick_sync_outbox
       WHERE accepted = 0 AND rejected_reason IS NULL AND (next_attempt_at <= ? OR next_attempt_at > ?)
         AND recipient IN (SELECT value FROM json_each(?))
       ORDER BY next_attempt_at, rowid LIMIT ?`,
      dueBy,
      latest,
      JSON.stringify(recipients),
      most
    )
    return rows.flatMap(outboxEntries)
  })

/**
 * Makes everything that waits for a computer in this conversation due at once, even if the mailbox has just refused it. Also
 * resets the retry delay, so that such quick attempts don't lengthen it.
 */
export const hastenQuickSyncOutbox = (recipient: string, conversationId: string): Promise<void> =>
  write(async (sql) => {
    await sql.run(
      `UPDATE quick_sync_outbox SET next_attempt_at = sent_at, retry_count = 0
       WHERE accepted = 0 AND recipient = ? AND conversation_id = ?`,
      recipient,
      conversationId
    )
  })

/** The entries that the mailbox has, in the order of their ids, from the one after `after`. */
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

/** Whether an entry reports a deletion. For a deleted conversation, nothing else may be sent. */
const isAboutDeletion = ({ payload }: QuickSyncOutboxEntry): boolean =>
  JSON.parse(payload).kind === "quick.delete"

/** Adds entries. One whose conversation was deleted while it was being sealed is left out, unless it tells of the deletion. */
export const putQuickSyncOutbox = (entries: ReadonlyArray<QuickSyncOutboxEntry>): Promise<void> =>
  write(async (sql) => {
    for (const entry of entries) {
      const deleted = await sql.get(
        "SELECT 1 FROM quick_tombstones WHERE conversation_id = ?",
        entry.conversationId
      )
      if (deleted === null || isAboutDeletion(entry)) await writeQuickSyncOutbox(sql, entry)
    }
  })

const take = async (sql: Sql, envelopeId: string): Promise<QuickSyncOutboxEntry | undefined> => {
  const row = await sql.get<OutboxRow>(`SELECT * FROM quick_sync_outbox WHERE ${THIS_ENVELOPE}`, envelopeId)
  await sql.run(REMOVE, envelopeId)
  return row === null ? undefined : outboxEntries(row)[0]
}

/** Changes entries, by the ids of their envelopes: how far they are, or the new envelope into which they were sealed. */
export const updateQuickSyncOutbox = (
  news: ReadonlyMap<string, Partial<QuickSyncOutboxEntry>>
): Promise<void> =>
  write(async (sql) => {
    for (const [envelopeId, change] of news) {
      const entry = await take(sql, envelopeId)
      if (entry !== undefined) await writeQuickSyncOutbox(sql, { ...entry, ...change })
    }
  })

/** Removes entries whose content has reached the computers, and notes that they have it. */
export const settleQuickSyncOutbox = (envelopeIds: ReadonlyArray<string>): Promise<void> =>
  write(async (sql) => {
    for (const envelopeId of envelopeIds) {
      const entry = await take(sql, envelopeId)
      if (entry !== undefined) await markQuickSyncDelivered(sql, entry)
    }
  })

const ABANDON = `INSERT OR IGNORE INTO quick_sync_abandoned (conversation_id, recipient, item_type, item_id, reason)`

/** Gives up what the mailbox will never take: it counts as pending no more, and is not offered again. */
export const abandonQuickSyncOutbox = (envelopeId: string, reason: string): Promise<void> =>
  write(async (sql) => {
    for (const statement of abandoning("?", THIS_ENVELOPE)) await sql.run(statement, reason, envelopeId)
    await sql.run(
      `${ABANDON} SELECT conversation_id, recipient, 'closure', '', ? FROM quick_sync_outbox
       WHERE ${CARRIES_CLOSURE} AND ${THIS_ENVELOPE}`,
      reason,
      envelopeId
    )
    await sql.run(REMOVE, envelopeId)
  })

/** Gives up a turn that is too large for any envelope. */
export const abandonQuickSyncTurn = async (
  conversationId: string,
  recipient: string,
  turnId: string
): Promise<void> => {
  await write((sql) =>
    sql.run(`${ABANDON} VALUES (?, ?, 'turn', ?, 'too_large')`, conversationId, recipient, turnId)
  )
}
