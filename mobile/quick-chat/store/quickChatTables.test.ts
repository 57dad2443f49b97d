import { expect, it } from "vitest"
import { climb } from "../../persistence/database/databaseLadder"
import { openDatabase } from "../../platform/storage/databases/database"
import { RUNGS } from "./quickChatTables"

/** The tables that phones have by now. This text never changes. */
const SIXTH = `
CREATE TABLE quick_conversations (id, title, title_updated_at, created_at, created_by_device_id, last_activity_at,
  created_by_role, created_by_label, transfer_project_id, transfer_project_title, transfer_owner, transferred_at);
CREATE TABLE quick_turns (id, conversation_id, user_created_at, ran_on, status, payload);
CREATE TABLE quick_tombstones (conversation_id, deleted_at);
CREATE TABLE quick_law_daily_usage (usage_date, call_count);
CREATE TABLE quick_sync_delivered (conversation_id, recipient, turn_id);
CREATE TABLE quick_sync_titles (conversation_id, recipient, title_updated_at);
CREATE TABLE quick_sync_outbox (envelope_id, conversation_id, recipient, recipient_public_key, turn_ids, title_updated_at,
  sent_at, accepted, next_attempt_at, retry_count, payload, body, rejected_reason);
CREATE TABLE quick_sync_abandoned (conversation_id, recipient, item_type, item_id, reason);
CREATE TABLE quick_sync_recipients (recipient, first_seen_at);
PRAGMA user_version = 6;`

const columnsAfter = async (begun: string) => {
  const database = await openDatabase("quick.db")
  await database.exec(begun)
  await climb(database, RUNGS)
  const rows = await database.all<{ readonly place: string }>(
    `SELECT made.name || '.' || info.name AS place FROM sqlite_schema AS made, pragma_table_info(made.name) AS info
     WHERE made.type = 'table' ORDER BY place`
  )
  return rows.map(({ place }) => place)
}

it("a phone that has the app gets every column that a new one has, by a rung at the end", async () => {
  expect(await columnsAfter(SIXTH)).toEqual(await columnsAfter(""))
})
