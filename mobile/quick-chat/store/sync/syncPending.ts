import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { type ConversationRow, metaFromRow, parseTurn } from "../conversationRows"
import { quickChatDatabase } from "../quickChatDatabase"
import { TURNS_OF_ENVELOPE } from "../quickChatTables"

/** What one computer still lacks of a conversation. */
export interface QuickSyncCandidate {
  readonly meta: QuickConversationMeta
  readonly turns: ReadonlyArray<QuickTurn>
  readonly titlePending: boolean
}

export interface QuickSyncStatus {
  readonly pendingCount: number
  /**
   * The number of conversations with an answer or a title for the computer that its mailbox has not taken yet, as when it is full.
   */
  readonly unsentCount: number
  /** The number of conversations with something in the computer's mailbox that it has not fetched, as far as the phone knows. */
  readonly postedCount: number
  readonly oldestPendingAt: string | null
  /**
   * The number of items that were given up. Deleted and moved conversations are not counted, because the user could not find
   * them.
   */
  readonly abandonedCount: number
}

export interface QuickSyncOptions {
  /** Whether the computer also takes conversations that began on another computer. */
  readonly convSyncV2?: boolean
}

const ALL = -1

/**
 * The turns and titles that a computer lacks and that are not on their way to it, a row each. All that asks for them reads
 * them from here: a list and a count that differ would never come to an end. Takes the computer's mailbox, and 1 or 0 for
 * whether it takes all conversations.
 */
const LACKING = `
WITH asked (recipient, takes_all) AS (VALUES (?, ?)),
eligible AS (
  SELECT conversation.*, recipient FROM quick_conversations AS conversation, asked
  WHERE (takes_all = 1 OR created_by_role = 'phone')
    AND (transfer_project_id IS NULL OR transfer_owner = recipient)
    AND id NOT IN (SELECT conversation_id FROM quick_tombstones)
),
under_way AS (
  SELECT conversation_id, title_updated_at, accepted, turn.value AS turn_id
  FROM quick_sync_outbox LEFT JOIN ${TURNS_OF_ENVELOPE} AS turn
  WHERE recipient = (SELECT recipient FROM asked)
),
lacking AS MATERIALIZED (
  SELECT eligible.id AS conversation_id, turn.id AS turn_id
  FROM eligible JOIN quick_turns AS turn ON turn.conversation_id = eligible.id
  WHERE turn.status IN ('completed', 'stopped', 'failed')
    AND NOT EXISTS (SELECT 1 FROM quick_sync_delivered AS delivered
      WHERE delivered.conversation_id = eligible.id AND delivered.recipient = eligible.recipient
        AND delivered.turn_id = turn.id)
    AND NOT EXISTS (SELECT 1 FROM quick_sync_abandoned AS abandoned
      WHERE abandoned.conversation_id = eligible.id AND abandoned.recipient = eligible.recipient
        AND item_type = 'turn' AND item_id = turn.id)
    AND (eligible.id, turn.id) NOT IN (SELECT conversation_id, turn_id FROM under_way WHERE turn_id IS NOT NULL)
  UNION ALL
  SELECT eligible.id, NULL FROM eligible
  WHERE transfer_project_id IS NULL
    AND EXISTS (SELECT 1 FROM quick_turns
      WHERE conversation_id = eligible.id AND status IN ('completed', 'stopped', 'failed'))
    AND NOT EXISTS (SELECT 1 FROM quick_sync_titles AS delivered
      WHERE delivered.conversation_id = eligible.id AND delivered.recipient = eligible.recipient
        AND julianday(delivered.title_updated_at) >= julianday(eligible.title_updated_at))
    AND NOT EXISTS (SELECT 1 FROM quick_sync_abandoned AS abandoned
      WHERE abandoned.conversation_id = eligible.id AND abandoned.recipient = eligible.recipient
        AND item_type = 'title' AND item_id = eligible.title_updated_at)
    AND (eligible.id, eligible.title_updated_at) NOT IN (SELECT conversation_id, title_updated_at FROM under_way)
)`

/**
 * Conversations with anything to send to that mailbox, the latest first, and their turns, the oldest first. A new computer
 * lacks everything, which is more than fits into memory: `most` conversations at a time, the next call gives the next.
 */
export const listQuickSyncCandidates = (
  recipient: string,
  { convSyncV2 = false, most = ALL }: QuickSyncOptions & { readonly most?: number } = {}
): Promise<ReadonlyArray<QuickSyncCandidate>> =>
  quickChatDatabase.read([], async (sql) => {
    const rows = await sql.all<
      ConversationRow & { readonly turn_id: string | null; readonly payload: string | null }
    >(
      `${LACKING},
       latest AS (
         SELECT id FROM quick_conversations WHERE id IN (SELECT conversation_id FROM lacking)
         ORDER BY last_activity_at DESC, id LIMIT ?
       )
       SELECT conversation.*, lacking.turn_id, turn.payload
       FROM lacking JOIN quick_conversations AS conversation ON conversation.id = lacking.conversation_id
       LEFT JOIN quick_turns AS turn ON turn.id = lacking.turn_id
       WHERE conversation.id IN (SELECT id FROM latest)
       ORDER BY last_activity_at DESC, conversation.id, user_created_at, turn.id`,
      recipient,
      convSyncV2 ? 1 : 0,
      most
    )
    const candidates = [...Map.groupBy(rows, ({ id }) => id).values()].map((ofOne) => ({
      meta: metaFromRow(ofOne[0]!),
      turns: ofOne.flatMap(({ payload }) => (payload === null ? [] : (parseTurn(payload) ?? []))),
      titlePending: ofOne.some(({ turn_id }) => turn_id === null)
    }))
    // A turn that can't be read can't be sent either.
    return candidates.filter(({ titlePending, turns }) => titlePending || turns.length > 0)
  })

export const getQuickSyncStatusWithAbandoned = (
  recipient: string,
  { convSyncV2 = false }: QuickSyncOptions = {}
): Promise<QuickSyncStatus> => {
  const nothing: QuickSyncStatus = {
    pendingCount: 0,
    unsentCount: 0,
    postedCount: 0,
    oldestPendingAt: null,
    abandonedCount: 0
  }
  return quickChatDatabase.read(nothing, async (sql) => {
    const status = await sql.get<QuickSyncStatus>(
      `${LACKING}
       SELECT (SELECT count(*) FROM lacking) AS pendingCount,
         (SELECT count(DISTINCT conversation_id) FROM under_way
          WHERE (turn_id IS NOT NULL OR title_updated_at <> '') AND accepted = 0) AS unsentCount,
         (SELECT count(DISTINCT conversation_id) FROM under_way
          WHERE turn_id IS NOT NULL AND accepted = 1) AS postedCount,
         (SELECT min(sent_at) FROM quick_sync_outbox
          WHERE recipient = asked.recipient AND rejected_reason IS NULL) AS oldestPendingAt,
         (SELECT count(*) FROM quick_sync_abandoned
          WHERE recipient = asked.recipient AND item_type <> 'closure') AS abandonedCount
       FROM asked`,
      recipient,
      convSyncV2 ? 1 : 0
    )
    return status ?? nothing
  })
}

/**
 * Whether a computer that takes all conversations still lacks a turn of this one, as far as the mailbox has told. A turn that
 * can never be sent does not count.
 */
export const lacksQuickTurns = (recipient: string, conversationId: string): Promise<boolean> =>
  quickChatDatabase.read(false, async (sql) => {
    const missing = await sql.get(
      `${LACKING}
       SELECT 1 FROM lacking JOIN quick_turns AS turn ON turn.id = turn_id
       WHERE lacking.conversation_id = ? AND json_valid(payload)
       UNION ALL
       SELECT 1 FROM under_way WHERE conversation_id = ? AND turn_id IS NOT NULL
       LIMIT 1`,
      recipient,
      1,
      conversationId,
      conversationId
    )
    return missing !== null
  })

/**
 * The questions that were asked on this phone after the last turn that a computer has, oldest first. Empty if the computer is not
 * known to have any turn: it may have had all of them before it was paired again.
 */
export const listUnsentQuestions = (
  recipient: string,
  conversationId: string
): Promise<ReadonlyArray<string>> =>
  quickChatDatabase.read([], async (sql) => {
    const rows = await sql.all<{ readonly payload: string }>(
      `WITH turn AS (
         SELECT * FROM quick_turns WHERE conversation_id =
           (SELECT id FROM quick_conversations WHERE id = ? AND transfer_project_id IS NULL)
       ),
       sent AS (
         SELECT turn_id FROM quick_sync_delivered WHERE recipient = ?
         UNION SELECT sending.value FROM quick_sync_outbox, ${TURNS_OF_ENVELOPE} AS sending
           WHERE recipient = ? AND accepted = 1
       )
       SELECT payload FROM turn WHERE ran_on = 'phone' AND julianday(user_created_at) >
         (SELECT max(julianday(user_created_at)) FROM turn WHERE id IN (SELECT turn_id FROM sent))
       ORDER BY julianday(user_created_at), id`,
      conversationId,
      recipient,
      recipient
    )
    return rows.flatMap(({ payload }) => parseTurn(payload)?.user.text || [])
  })
