import { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import * as Schema from "effect/Schema"
import type { Sql } from "../../../platform/storage/turnedDatabase"
import { type QuickConversationTransfer, transferFromRow, type TransferRow } from "../conversationRows"
import { quickChatDatabase } from "../quickChatDatabase"
import { removeConversationRows } from "../quickConversations"
import { clipQuickTitle } from "../quickTitles"
import { hasRunningQuickTurn } from "../runningConversations"
import { recordQuickDelivery } from "./syncRecipients"

// What computers do to conversations, as the phone learns of it.

const { notify, read, write } = quickChatDatabase

export const isQuickConversationMeta = Schema.is(QuickConversationMeta)
const areTurns = Schema.is(Schema.Array(QuickTurn))

const isDeleted = async (sql: Sql, id: string): Promise<boolean> =>
  (await sql.get("SELECT 1 FROM quick_tombstones WHERE conversation_id = ?", id)) !== null

const latestOf = (times: ReadonlyArray<string>): string =>
  new Date(Math.max(...times.map((time) => Date.parse(time)))).toISOString()

/** Adds what a computer sends. Turns that are there already stay as they are, and of two titles the later one holds. */
export const upsertRemoteTurns = async (meta: unknown, turns: unknown): Promise<void> => {
  if (
    !isQuickConversationMeta(meta) ||
    !areTurns(turns) ||
    turns.some(({ conversationId }) => conversationId !== meta.id)
  ) {
    throw new TypeError("对话同步数据格式无效")
  }
  const { createdAt, createdBy, id, titleUpdatedAt } = meta
  const isWritten = await write(async (sql) => {
    if (await isDeleted(sql, id)) return false
    const activity = latestOf([createdAt, ...turns.map(({ answer }) => answer.completedAt)])
    await sql.run(
      `INSERT INTO quick_conversations (id, title, title_updated_at, created_at, created_by_device_id,
         last_activity_at, created_by_role, created_by_label) VALUES (?, ?, ?, ?, ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET
         title = iif(julianday(excluded.title_updated_at) > julianday(title_updated_at), excluded.title, title),
         title_updated_at = iif(julianday(excluded.title_updated_at) > julianday(title_updated_at),
           excluded.title_updated_at, title_updated_at),
         last_activity_at = iif(julianday(excluded.last_activity_at) > julianday(last_activity_at),
           excluded.last_activity_at, last_activity_at)`,
      id,
      clipQuickTitle(meta.title),
      titleUpdatedAt,
      createdAt,
      createdBy.deviceId,
      activity,
      createdBy.role,
      createdBy.label ?? null
    )
    for (const turn of turns) {
      await sql.run(
        `INSERT OR IGNORE INTO quick_turns (id, conversation_id, user_created_at, ran_on, status, payload)
         VALUES (?, ?, ?, ?, ?, ?)`,
        turn.id,
        id,
        turn.user.createdAt,
        turn.ranOn,
        turn.answer.status,
        JSON.stringify(turn)
      )
    }
    return true
  })
  if (isWritten) notify()
}

/** Whoever says that a conversation was deleted or moved need not be told. All other computers lack it from then on. */
const knowsClosure = (sql: Sql, conversationId: string, computer: string): Promise<void> =>
  recordQuickDelivery(sql, { conversationId, recipient: computer, turnIds: [], titleUpdatedAt: "" })

/**
 * Deletes what the computer `from` has deleted. "running": an answer is being written, and the computer's wish has to wait
 * for it. "moved": the conversation is in a case of another computer by now, and only that one may delete it.
 */
export const applyRemoteQuickDelete = async (
  conversationId: string,
  deletedAt: string,
  from: string
): Promise<"applied" | "moved" | "running"> => {
  if (hasRunningQuickTurn(conversationId)) return "running"
  const isDeletedNow = await write(async (sql) => {
    const row = await sql.get<TransferRow>("SELECT * FROM quick_conversations WHERE id = ?", conversationId)
    if (row?.transfer_project_id && row.transfer_owner !== from) return false
    if (!(await isDeleted(sql, conversationId))) await removeConversationRows(sql, conversationId, deletedAt)
    await knowsClosure(sql, conversationId, from)
    return true
  })
  if (isDeletedNow) notify()
  return isDeletedNow ? "applied" : "moved"
}

/**
 * Moves a conversation into a case: it leaves the lists and takes no more questions. One that the phone never had is
 * remembered all the same. `force` is for what the computer has done already; `from` is the computer that says so.
 */
export const applyQuickTransfer = async (
  conversationId: string,
  { ownerMailboxId, projectId, projectTitle, transferredAt }: QuickConversationTransfer,
  { force = false, from }: { readonly force?: boolean; readonly from?: string } = {}
): Promise<"applied" | "already" | "running"> => {
  const outcome = await write(async (sql) => {
    const row = await sql.get<TransferRow>("SELECT * FROM quick_conversations WHERE id = ?", conversationId)
    if (row?.transfer_project_id || (await isDeleted(sql, conversationId))) return "already"
    if (!force && hasRunningQuickTurn(conversationId)) return "running"
    await sql.run(
      `INSERT INTO quick_conversations (id, title, title_updated_at, created_at, created_by_device_id,
         last_activity_at, created_by_role, transfer_project_id, transfer_project_title, transfer_owner, transferred_at)
       VALUES (?, ?, '1970-01-01T00:00:00.000Z', ?, ?, ?, 'desktop', ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET transfer_project_id = excluded.transfer_project_id,
         transfer_project_title = excluded.transfer_project_title, transfer_owner = excluded.transfer_owner,
         transferred_at = excluded.transferred_at`,
      conversationId,
      clipQuickTitle(projectTitle),
      transferredAt,
      ownerMailboxId,
      transferredAt,
      projectId,
      projectTitle,
      ownerMailboxId,
      transferredAt
    )
    if (from !== undefined) await knowsClosure(sql, conversationId, from)
    return "applied"
  })
  if (outcome === "applied") notify()
  return outcome
}

export const getQuickConversationTransfer = (id: string): Promise<QuickConversationTransfer | null> =>
  read(null, async (sql) => {
    const row = await sql.get<TransferRow>("SELECT * FROM quick_conversations WHERE id = ?", id)
    return row && transferFromRow(row)
  })

export const isQuickConversationTombstoned = (id: string): Promise<boolean> =>
  read(false, (sql) => isDeleted(sql, id))
