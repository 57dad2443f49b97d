import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { getDeviceId } from "../../account/device/deviceId"
import { uuidv4 } from "../../persistence/identifiers"
import type { Sql } from "../../platform/storage/databases/databaseInTurns"
import { extractQuickAnswerSnippet } from "./answerSnippet"
import {
  type ConversationRow,
  metaFromRow,
  parseTurn,
  type QuickConversationTransfer,
  transferFromRow,
  type TransferRow
} from "./conversationRows"
import { quickChatDatabase } from "./quickChatDatabase"
import { QUICK_PLACEHOLDER_TITLE } from "./quickTitles"
import { hasRunningQuickTurn } from "./runningConversations"

const { notify, read, write } = quickChatDatabase

export interface QuickConversationSummary extends QuickConversationMeta {
  readonly lastActivityAt: string
  readonly isRunning: boolean
  readonly lastAnswerSnippet: string | null
}

export type QuickTurnStatus = "running" | "completed" | "stopped" | "failed"

export interface QuickStoredTurn {
  readonly turn: QuickTurn
  readonly status: QuickTurnStatus
}

export interface QuickConversationDetail {
  readonly meta: QuickConversationMeta
  /** The oldest first. */
  readonly turns: ReadonlyArray<QuickStoredTurn>
  readonly transferredTo?: QuickConversationTransfer
}

/** A new conversation, which is not stored yet. It is stored together with its first question. */
export const newQuickConversation = async (): Promise<QuickConversationMeta> => {
  const time = new Date().toISOString()
  return {
    id: uuidv4(),
    title: QUICK_PLACEHOLDER_TITLE,
    titleUpdatedAt: time,
    createdAt: time,
    createdBy: { role: "phone", deviceId: await getDeviceId() }
  }
}

export const insertQuickConversation = (
  sql: Sql,
  { createdAt, createdBy, id, title, titleUpdatedAt }: QuickConversationMeta
) =>
  sql.run(
    `INSERT INTO quick_conversations
       (id, title, title_updated_at, created_at, created_by_device_id, last_activity_at)
     VALUES (?, ?, ?, ?, ?, ?)`,
    id,
    title,
    titleUpdatedAt,
    createdAt,
    createdBy.deviceId,
    createdAt
  )

/** How many characters of the last answer are read for the list, which only shows the beginning. */
const READ_OF_ANSWER = 400

/** Reads the last answer only of the conversations that are listed: reading answers takes longer than everything else. */
const LIST = `
SELECT conversation.*, latest.status AS latest_status,
  CASE WHEN json_valid(latest.payload)
    THEN substr(ltrim(json_extract(latest.payload, '$.answer.text')), 1, ${READ_OF_ANSWER}) END AS answer
FROM (
  SELECT * FROM quick_conversations
  WHERE transfer_project_id IS NULL AND id NOT IN (SELECT conversation_id FROM quick_tombstones)
  ORDER BY julianday(last_activity_at) DESC, id LIMIT ?
) AS conversation
LEFT JOIN quick_turns AS latest ON latest.id = (
  SELECT id FROM quick_turns WHERE conversation_id = conversation.id
  ORDER BY julianday(user_created_at) DESC, user_created_at DESC, id DESC LIMIT 1
)
ORDER BY julianday(last_activity_at) DESC, conversation.id`

const ALL = -1

/** The conversations that are in no case, latest first. */
export const listQuickConversations = (most = ALL): Promise<ReadonlyArray<QuickConversationSummary>> =>
  read([], async (sql) => {
    const rows = await sql.all<
      ConversationRow & {
        readonly last_activity_at: string
        readonly latest_status: string | null
        readonly answer: string | null
      }
    >(LIST, most)
    return rows.map((row) => ({
      ...metaFromRow(row),
      lastActivityAt: row.last_activity_at,
      isRunning: row.latest_status === "running" && hasRunningQuickTurn(row.id),
      lastAnswerSnippet: extractQuickAnswerSnippet(row.answer)
    }))
  })

const STATUSES: ReadonlyArray<string> = ["completed", "stopped", "failed"]

const statusOf = (stored: string, isRunning: boolean): QuickTurnStatus => {
  // If the end of an answer could not be stored, it still says "running", but nothing is writing it any more.
  if (stored === "running") return isRunning ? stored : "stopped"
  return STATUSES.includes(stored) ? (stored as QuickTurnStatus) : "failed"
}

/** The turns that were read last, by their stored JSON. */
let known: ReadonlyMap<string, QuickStoredTurn> = new Map()

/** A turn that has not changed since is the same object as before, and so is whatever was made of it. */
const storedTurns = (
  rows: ReadonlyArray<{ readonly status: string; readonly payload: string }>,
  isRunning: boolean
): ReadonlyArray<QuickStoredTurn> => {
  const found = new Map<string, QuickStoredTurn>()
  for (const { payload, ...row } of rows) {
    const status = statusOf(row.status, isRunning)
    const before = known.get(status + payload)
    const turn = before?.turn ?? parseTurn(payload)
    if (turn !== null) found.set(status + payload, before ?? { turn, status })
  }
  known = found
  return [...found.values()]
}

/** Null if there is no such conversation, or nobody is signed in. A conversation that was moved into a case can still be read. */
export const getQuickConversation = (id: string): Promise<QuickConversationDetail | null> =>
  read(null, async (sql) => {
    const row = await sql.get<ConversationRow & TransferRow>(
      "SELECT * FROM quick_conversations WHERE id = ?",
      id
    )
    if (row === null) return null
    const turns = await sql.all<{ readonly status: string; readonly payload: string }>(
      "SELECT status, payload FROM quick_turns WHERE conversation_id = ? ORDER BY julianday(user_created_at), id",
      id
    )
    const transferredTo = transferFromRow(row)
    return {
      meta: metaFromRow(row),
      turns: storedTurns(turns, hasRunningQuickTurn(id)),
      ...(transferredTo && { transferredTo })
    }
  })

/** Whether a turn is stored. Null if nobody is signed in. */
export const hasQuickTurn = (id: string): Promise<boolean | null> =>
  read<boolean | null>(
    null,
    async (sql) => (await sql.get("SELECT id FROM quick_turns WHERE id = ?", id)) !== null
  )

/**
 * Stores a turn, or what has become of it. False, and nothing is stored, if the conversation was deleted or moved into a
 * case. `account` is the one that the turn belongs to. `begun` is a new conversation that is stored together with it.
 */
export const saveQuickTurn = async (
  turn: QuickTurn,
  status: QuickTurnStatus,
  account?: string,
  begun?: QuickConversationMeta
): Promise<boolean> => {
  const now = new Date().toISOString()
  const isSaved = await write(async (sql) => {
    if (begun !== undefined) await insertQuickConversation(sql, begun)
    const { changes } = await sql.run(
      `UPDATE quick_conversations SET last_activity_at = ? WHERE id = ? AND transfer_project_id IS NULL
         AND id NOT IN (SELECT conversation_id FROM quick_tombstones)`,
      now,
      turn.conversationId
    )
    if (changes === 0) return false
    await sql.run(
      `INSERT INTO quick_turns (id, conversation_id, user_created_at, ran_on, status, payload)
       VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET user_created_at = excluded.user_created_at, ran_on = excluded.ran_on,
         status = excluded.status, payload = excluded.payload`,
      turn.id,
      turn.conversationId,
      turn.user.createdAt,
      turn.ranOn,
      status,
      JSON.stringify(turn)
    )
    return true
  }, account)
  if (isSaved) notify()
  return isSaved
}

/** Stores what there is of an answer that is being written. Listeners are not called: the screen has it already. */
export const saveGrowingTurn = async (turn: QuickTurn, account: string): Promise<void> => {
  await write(
    (sql) =>
      sql.run(
        "UPDATE quick_turns SET payload = ? WHERE id = ? AND status = 'running'",
        JSON.stringify(turn),
        turn.id
      ),
    account
  )
}

const TABLES_OF_CONVERSATION = [
  "quick_turns",
  "quick_sync_delivered",
  "quick_sync_titles",
  "quick_sync_outbox",
  "quick_sync_abandoned"
]

/** Deletes a conversation, and notes its id, so that nothing that still arrives for it brings it back. */
export const removeConversationRows = async (sql: Sql, id: string, deletedAt: string): Promise<void> => {
  await sql.run("DELETE FROM quick_conversations WHERE id = ?", id)
  for (const table of TABLES_OF_CONVERSATION) {
    await sql.run(`DELETE FROM ${table} WHERE conversation_id = ?`, id)
  }
  await sql.run(
    "INSERT OR REPLACE INTO quick_tombstones (conversation_id, deleted_at) VALUES (?, ?)",
    id,
    deletedAt
  )
}

/** Deletes a conversation. Every computer that may have it is told with the next synchronisation. */
export const deleteQuickConversation = async (id: string, now = new Date()): Promise<void> => {
  await write((sql) => removeConversationRows(sql, id, now.toISOString()))
  notify()
}
