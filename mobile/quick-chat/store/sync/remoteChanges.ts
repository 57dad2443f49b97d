import { MAX_ENVELOPE_BYTES } from "@quarnix/contracts/account/mailbox"
import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { Sql } from "../../../platform/storage/databases/databaseInTurns"
import type { QuickConversationTransfer } from "../conversationRows"
import { quickChatDatabase } from "../quickChatDatabase"
import { removeConversationRows } from "../quickConversations"
import { clipQuickTitle } from "../quickTitles"
import { hasRunningQuickTurn } from "../runningConversations"
import { markQuickSyncDelivered } from "./syncRecipients"

// Changes that computers make to conversations. A computer is identified by its mailbox id.

/**
 * - applied: the phone knows it now
 * - ignored: it came too late, or from a computer that has no say in it
 * - running: an answer is being written here, and the change has to wait for it
 */
export type RemoteOutcome = "applied" | "ignored" | "running"

export type RemoteChange = (sql: Sql) => Promise<RemoteOutcome>

/** Applies all changes in order, or none of them. One transaction for fifty changes takes hardly longer than for one. */
export const applyRemoteChanges = async (
  changes: ReadonlyArray<RemoteChange>
): Promise<ReadonlyArray<RemoteOutcome>> => {
  const outcomes = await quickChatDatabase.write(async (sql) => {
    const found: Array<RemoteOutcome> = []
    for (const change of changes) found.push(await change(sql))
    return found
  })
  if (outcomes.includes("applied")) quickChatDatabase.notify()
  return outcomes
}

/** Whether there is room for as much as a computer can send at once. */
export const hasRoomForChanges = (): Promise<boolean> =>
  quickChatDatabase
    .write(async (sql) => {
      await sql.run("INSERT INTO quick_sync_recipients VALUES ('', zeroblob(?))", MAX_ENVELOPE_BYTES)
      await sql.run("DELETE FROM quick_sync_recipients WHERE recipient = ''")
    })
    .then(
      () => true,
      () => false
    )

/** Where a conversation is by now: deleted, or in a case of which computer. */
const placeOf = async (sql: Sql, id: string) => {
  const row = await sql.get<{ readonly isDeleted: number; readonly owner: string | null }>(
    `SELECT EXISTS (SELECT 1 FROM quick_tombstones WHERE conversation_id = ?) AS isDeleted,
       (SELECT transfer_owner FROM quick_conversations WHERE id = ? AND transfer_project_id IS NOT NULL) AS owner`,
    id,
    id
  )
  return { isDeleted: row?.isDeleted === 1, owner: row?.owner ?? null }
}

const latestOf = (times: ReadonlyArray<string>): string =>
  new Date(Math.max(...times.map((time) => Date.parse(time)))).toISOString()

/** Stores a conversation. If it exists already, the later title wins. */
const takeConversation = async (
  sql: Sql,
  { createdAt, createdBy, id, title, titleUpdatedAt }: QuickConversationMeta,
  turns: ReadonlyArray<QuickTurn>
): Promise<void> => {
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
    clipQuickTitle(title),
    titleUpdatedAt,
    createdAt,
    createdBy.deviceId,
    activity,
    createdBy.role,
    createdBy.label ?? null
  )
}

/**
 * Adds what a computer sends. Turns that are there already stay as they are. A conversation that went into a case takes only
 * what that case's computer says.
 */
export const remoteTurns =
  (from: string, conversation: QuickConversationMeta, turns: ReadonlyArray<QuickTurn>): RemoteChange =>
  async (sql) => {
    const { id, titleUpdatedAt } = conversation
    const { isDeleted, owner } = await placeOf(sql, id)
    if (isDeleted || (owner !== null && owner !== from)) return "ignored"
    if (hasRunningQuickTurn(id)) return "running"
    await takeConversation(sql, conversation, turns)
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
    const turnIds = turns.map((turn) => turn.id)
    await markQuickSyncDelivered(sql, { conversationId: id, recipient: from, turnIds, titleUpdatedAt })
    return "applied"
  }

/** The computer that reports a deletion or a move need not be told of it. All other computers are told. */
const knowsClosure = (sql: Sql, conversationId: string, computer: string): Promise<void> =>
  markQuickSyncDelivered(sql, { conversationId, recipient: computer, turnIds: [], titleUpdatedAt: "" })

/** Deletes a conversation, unless it is in another computer's case by now. */
export const remoteDeletion =
  (from: string, id: string, deletedAt: string): RemoteChange =>
  async (sql) => {
    const { isDeleted, owner } = await placeOf(sql, id)
    if (owner !== null && owner !== from) return "ignored"
    if (hasRunningQuickTurn(id)) return "running"
    if (!isDeleted) await removeConversationRows(sql, id, deletedAt)
    await knowsClosure(sql, id, from)
    return "applied"
  }

/**
 * Moves a conversation into a case: it leaves the lists and takes no more questions. The move is stored even if the phone never
 * had the conversation. `force` applies it while an answer is being written, because the computer has moved it already. `from` is
 * the computer that reports the move.
 */
export const quickTransfer =
  (
    id: string,
    { ownerMailboxId, projectId, projectTitle, transferredAt }: QuickConversationTransfer,
    { force = false, from }: { readonly force?: boolean; readonly from?: string } = {}
  ): RemoteChange =>
  async (sql) => {
    const { isDeleted, owner } = await placeOf(sql, id)
    if (isDeleted || owner !== null) return "ignored"
    if (!force && hasRunningQuickTurn(id)) return "running"
    await sql.run(
      `INSERT INTO quick_conversations (id, title, title_updated_at, created_at, created_by_device_id,
         last_activity_at, created_by_role, transfer_project_id, transfer_project_title, transfer_owner, transferred_at)
       VALUES (?, ?, '1970-01-01T00:00:00.000Z', ?, ?, ?, 'desktop', ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET transfer_project_id = excluded.transfer_project_id,
         transfer_project_title = excluded.transfer_project_title, transfer_owner = excluded.transfer_owner,
         transferred_at = excluded.transferred_at`,
      id,
      clipQuickTitle(projectTitle),
      transferredAt,
      ownerMailboxId,
      transferredAt,
      projectId,
      projectTitle,
      ownerMailboxId,
      transferredAt
    )
    if (from !== undefined) await knowsClosure(sql, id, from)
    return "applied"
  }
