import * as Predicate from "effect/Predicate"
import type { Sql } from "../../../platform/storage/databases/databaseInTurns"

/** A sealed envelope that waits to be sent, or to be received. */
export interface QuickSyncOutboxEntry {
  readonly envelopeId: string
  readonly conversationId: string
  /** The mailbox of a computer. */
  readonly recipient: string
  readonly recipientPublicKey: string
  /** The turns in the envelope. Empty if it reports that a conversation was deleted or moved. */
  readonly turnIds: ReadonlyArray<string>
  /** `titleUpdatedAt` of the title in the envelope. Empty if there is no title in it. */
  readonly titleUpdatedAt: string
  readonly sentAt: string
  /** True once the mailbox has accepted the envelope. */
  readonly accepted: boolean
  /** When to post the envelope next. Empty once the mailbox has accepted it. */
  readonly nextAttemptAt: string
  readonly retryCount?: number
  /** The unsealed content, in case it has to be sealed again. */
  readonly payload: string
  readonly body: string
  readonly rejectedReason?: string
}

/** Whether a row says that a conversation was deleted or moved into a case. */
export const CARRIES_CLOSURE = "(turn_ids = '[]' AND title_updated_at = '')"

export interface OutboxRow {
  readonly envelope_id: string
  readonly conversation_id: string
  readonly recipient: string
  readonly recipient_public_key: string
  readonly turn_ids: string
  readonly title_updated_at: string
  readonly sent_at: string
  readonly accepted: number
  readonly next_attempt_at: string
  readonly retry_count: number
  readonly payload: string
  readonly body: string
  readonly rejected_reason: string | null
}

const COLUMNS = [
  "envelope_id",
  "conversation_id",
  "recipient",
  "recipient_public_key",
  "turn_ids",
  "title_updated_at",
  "sent_at",
  "accepted",
  "next_attempt_at",
  "retry_count",
  "payload",
  "body",
  "rejected_reason"
] as const satisfies ReadonlyArray<keyof OutboxRow>

/** Stores an entry, and replaces an older one with the same envelope id. */
export const writeQuickSyncOutbox = async (sql: Sql, entry: QuickSyncOutboxEntry): Promise<void> => {
  const row: OutboxRow = {
    envelope_id: entry.envelopeId,
    conversation_id: entry.conversationId,
    recipient: entry.recipient,
    recipient_public_key: entry.recipientPublicKey,
    turn_ids: JSON.stringify(entry.turnIds),
    title_updated_at: entry.titleUpdatedAt,
    sent_at: entry.sentAt,
    accepted: entry.accepted ? 1 : 0,
    next_attempt_at: entry.nextAttemptAt,
    retry_count: entry.retryCount ?? 0,
    payload: entry.payload,
    body: entry.body,
    rejected_reason: entry.rejectedReason ?? null
  }
  await sql.run(
    `INSERT OR REPLACE INTO quick_sync_outbox (${COLUMNS.join(", ")}) VALUES (${COLUMNS.map(() => "?").join(", ")})`,
    ...COLUMNS.map((column) => row[column])
  )
}

const turnIdsIn = (json: string): ReadonlyArray<string> | null => {
  try {
    const ids: unknown = JSON.parse(json)
    return Array.isArray(ids) && ids.every(Predicate.isString) ? ids : null
  } catch {
    return null
  }
}

/** The entry in a row, or none if the row's list of turns can't be read. */
export const outboxEntries = (row: OutboxRow): ReadonlyArray<QuickSyncOutboxEntry> => {
  const turnIds = turnIdsIn(row.turn_ids)
  if (turnIds === null) return []
  return [
    {
      envelopeId: row.envelope_id,
      conversationId: row.conversation_id,
      recipient: row.recipient,
      recipientPublicKey: row.recipient_public_key,
      turnIds,
      titleUpdatedAt: row.title_updated_at,
      sentAt: row.sent_at,
      accepted: row.accepted === 1,
      nextAttemptAt: row.next_attempt_at,
      retryCount: row.retry_count,
      payload: row.payload,
      body: row.body,
      ...(row.rejected_reason && { rejectedReason: row.rejected_reason })
    }
  ]
}
