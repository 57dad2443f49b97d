import { logFailure } from "@quarnix/shared/logFailure"
import { getAccountUserId, subscribeAccountSession } from "../../account/accountSession"
import { openMending } from "../../persistence/database/openMending"
import { digest } from "../../platform/device/digest"
import type { Database } from "../../platform/storage/databases/databaseInTurns"
import { renameDatabase } from "../../platform/storage/databases/renameDatabase"
import { makeAccountDatabases } from "./accountDatabases"
import { RUNGS } from "./quickChatTables"
import { QUICK_PLACEHOLDER_TITLE, quickTitleFrom } from "./quickTitles"

/** The file of versions that had one for all accounts. It counts as that of the account that signs in first. */
const FIRST_FILE = "veskora-quick.db"

export const databaseNameForAccount = async (account: string): Promise<string> => {
  const bytes = await digest(new TextEncoder().encode(account))
  const digits = Array.from(bytes.subarray(0, 8), (byte) => byte.toString(16).padStart(2, "0"))
  return `veskora-quick-${digits.join("")}.db`
}

/**
 * Marks answers as stopped that were being written when the app ended. Their text so far is kept. A conversation without a title
 * is named after its question, as after any first answer that broke off.
 */
const stopInterruptedTurns = (database: Database) =>
  database.transaction(async (sql) => {
    // At most one turn is running. Without this index, each start would search the answers of many years for it.
    await sql.exec(
      "CREATE INDEX IF NOT EXISTS quick_turns_running ON quick_turns (conversation_id) WHERE status = 'running'"
    )
    const now = new Date().toISOString()
    const unnamed = await sql.all<{ readonly id: string; readonly question: string | null }>(
      `SELECT conversation.id, json_extract(payload, '$.user.text') AS question
       FROM quick_turns JOIN quick_conversations AS conversation ON conversation.id = conversation_id
       WHERE status = 'running' AND json_valid(payload) AND title = ? AND title_updated_at = conversation.created_at`,
      QUICK_PLACEHOLDER_TITLE
    )
    for (const { id, question } of unnamed) {
      if (!question) continue
      await sql.run(
        "UPDATE quick_conversations SET title = ?, title_updated_at = ? WHERE id = ?",
        quickTitleFrom(question),
        now,
        id
      )
    }
    await sql.run(
      `UPDATE quick_turns SET status = 'stopped',
         payload = json_set(payload, '$.answer.status', 'stopped', '$.answer.completedAt', ?)
       WHERE status = 'running' AND json_valid(payload)`,
      now
    )
  })

/** Adds the conversations again that were lost in a damaged file, but whose turns can still be read. */
const restoreConversations = (database: Database) =>
  database.transaction(async (sql) => {
    const found = await sql.all<{
      readonly id: string
      readonly question: string | null
      readonly deviceId: string | null
      readonly role: string
      readonly first: string
      readonly last: string
    }>(
      `SELECT conversation_id AS id, ran_on AS role, min(user_created_at) AS first, max(user_created_at) AS last,
         json_extract(payload, '$.user.text') AS question, json_extract(payload, '$.deviceId') AS deviceId
       FROM quick_turns
       WHERE json_valid(payload) AND conversation_id NOT IN (SELECT id FROM quick_conversations)
         AND conversation_id NOT IN (SELECT conversation_id FROM quick_tombstones)
       GROUP BY conversation_id`
    )
    for (const { deviceId, first, id, last, question, role } of found) {
      await sql.run(
        `INSERT INTO quick_conversations
           (id, title, title_updated_at, created_at, created_by_device_id, last_activity_at, created_by_role)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
        id,
        question ? quickTitleFrom(question) : QUICK_PLACEHOLDER_TITLE,
        first,
        first,
        deviceId ?? "",
        last,
        role
      )
    }
  })

const onLost = async (database: Database) => {
  await restoreConversations(database)
  const { showAlert } = await import("../../platform/screen/alerts")
  showAlert("部分对话无法读取", "这台手机上存对话的文件受损。能读取的对话都已恢复，之后的提问会照常保存。")
}

const open = async (account: string): Promise<Database> => {
  const name = await databaseNameForAccount(account)
  await renameDatabase(FIRST_FILE, name)
  const database = await openMending(name, RUNGS, { onLost })
  // A full disk must not prevent reading. A turn that could not be marked as stopped still counts as such.
  await stopInterruptedTurns(database).catch((error: unknown) =>
    logFailure("[quick-chat] could not note what was interrupted", error)
  )
  return database
}

/** Where the quick conversations of the signed-in account lie. */
export const quickChatDatabase = makeAccountDatabases({ accountId: getAccountUserId, open })

subscribeAccountSession(() =>
  quickChatDatabase.follow().catch((error: unknown) => {
    logFailure("[quick-chat] account database switch failed", error)
  })
)

/** Opens the signed-in account's file, so that the first list need not wait for it. */
export const initializeQuickChatStore = (): Promise<void> =>
  getAccountUserId() === null ? Promise.resolve() : quickChatDatabase.follow()

/** Calls the listener after each change of conversations and titles, and for each turn that begins or ends, not as it grows. */
export const subscribeQuickChats = quickChatDatabase.subscribe
