import type { Rung } from "../../persistence/database/databaseLadder"
import type { Sql } from "../../platform/storage/databases/databaseInTurns"

// The files are also written and read by other programs. Times are ISO 8601 texts in UTC.

/** The tables of the sixth version, which phones have by now. Any later change is a rung of its own: see `RUNGS`. */
const TABLES = `
CREATE TABLE IF NOT EXISTS quick_conversations (
  id TEXT PRIMARY KEY,
  title TEXT NOT NULL,
  title_updated_at TEXT NOT NULL,
  created_at TEXT NOT NULL,
  created_by_device_id TEXT NOT NULL,
  last_activity_at TEXT NOT NULL,
  created_by_role TEXT NOT NULL DEFAULT 'phone',
  created_by_label TEXT,
  transfer_project_id TEXT,
  transfer_project_title TEXT,
  transfer_owner TEXT,
  transferred_at TEXT
);
CREATE TABLE IF NOT EXISTS quick_turns (
  id TEXT PRIMARY KEY,
  conversation_id TEXT NOT NULL,
  user_created_at TEXT NOT NULL,
  ran_on TEXT NOT NULL,
  status TEXT NOT NULL,
  payload TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS quick_turns_order ON quick_turns (conversation_id, user_created_at, id);
CREATE TABLE IF NOT EXISTS quick_tombstones (
  conversation_id TEXT PRIMARY KEY,
  deleted_at TEXT NOT NULL
);
CREATE TABLE IF NOT EXISTS quick_law_daily_usage (
  usage_date TEXT PRIMARY KEY,
  call_count INTEGER NOT NULL
);
CREATE TABLE IF NOT EXISTS quick_sync_delivered (
  conversation_id TEXT NOT NULL,
  recipient TEXT NOT NULL,
  turn_id TEXT NOT NULL,
  PRIMARY KEY (conversation_id, recipient, turn_id)
);
CREATE TABLE IF NOT EXISTS quick_sync_titles (
  conversation_id TEXT NOT NULL,
  recipient TEXT NOT NULL,
  title_updated_at TEXT NOT NULL,
  PRIMARY KEY (conversation_id, recipient)
);
CREATE TABLE IF NOT EXISTS quick_sync_outbox (
  envelope_id TEXT PRIMARY KEY,
  conversation_id TEXT NOT NULL,
  recipient TEXT NOT NULL,
  recipient_public_key TEXT NOT NULL,
  turn_ids TEXT NOT NULL,
  title_updated_at TEXT NOT NULL,
  sent_at TEXT NOT NULL,
  accepted INTEGER NOT NULL,
  next_attempt_at TEXT NOT NULL,
  retry_count INTEGER NOT NULL DEFAULT 0,
  payload TEXT NOT NULL,
  body TEXT NOT NULL,
  rejected_reason TEXT
);
CREATE TABLE IF NOT EXISTS quick_sync_abandoned (
  conversation_id TEXT NOT NULL,
  recipient TEXT NOT NULL,
  item_type TEXT NOT NULL,
  item_id TEXT NOT NULL,
  reason TEXT NOT NULL,
  PRIMARY KEY (conversation_id, recipient, item_type, item_id)
);
CREATE TABLE IF NOT EXISTS quick_sync_recipients (
  recipient TEXT PRIMARY KEY NOT NULL,
  first_seen_at TEXT NOT NULL
);`

/** Columns that files from before the sixth version do not have. */
const COLUMNS_UNTIL_SIXTH = [
  ["quick_sync_outbox", "retry_count", "INTEGER NOT NULL DEFAULT 0"],
  ["quick_conversations", "created_by_role", "TEXT NOT NULL DEFAULT 'phone'"],
  ["quick_conversations", "created_by_label", "TEXT"],
  ["quick_conversations", "transfer_project_id", "TEXT"],
  ["quick_conversations", "transfer_project_title", "TEXT"],
  ["quick_conversations", "transfer_owner", "TEXT"],
  ["quick_conversations", "transferred_at", "TEXT"]
] as const

const addColumnsUntilSixth = async (sql: Sql) => {
  for (const [table, column, declaration] of COLUMNS_UNTIL_SIXTH) {
    const there = await sql.get("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", table, column)
    if (there === null) await sql.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${declaration}`)
  }
}

/** The turns that an envelope carries, as rows. One whose list cannot be read carries none. */
export const TURNS_OF_ENVELOPE = "json_each(CASE WHEN json_valid(turn_ids) THEN turn_ids ELSE '[]' END)"

const FROM_ENVELOPE = `INSERT OR IGNORE INTO quick_sync_abandoned (conversation_id, recipient, item_type, item_id, reason)
  SELECT conversation_id, recipient,`

/**
 * Two statements that note the content of certain envelopes as undeliverable: the first their turns, the second a title. Both
 * take the parameters of `condition`.
 */
export const abandoning = (reason: string, condition: string): readonly [turns: string, title: string] => {
  const carriesTurns = `(SELECT 1 FROM ${TURNS_OF_ENVELOPE} AS turn WHERE turn.type = 'text')`
  return [
    `${FROM_ENVELOPE} 'turn', turn.value, ${reason} FROM quick_sync_outbox, ${TURNS_OF_ENVELOPE} AS turn
     WHERE turn.type = 'text' AND ${condition}`,
    `${FROM_ENVELOPE} 'title', title_updated_at, ${reason} FROM quick_sync_outbox
     WHERE title_updated_at <> '' AND NOT EXISTS ${carriesTurns} AND ${condition}`
  ]
}

/** Earlier versions left envelopes that were refused for good among those to be sent. */
const REFUSED = "rejected_reason IN ('invalid', 'too_large')"

const toSixth: Rung = async (sql) => {
  await sql.exec(TABLES)
  await addColumnsUntilSixth(sql)
  for (const statement of abandoning("rejected_reason", REFUSED)) await sql.run(statement)
  await sql.run(`DELETE FROM quick_sync_outbox WHERE ${REFUSED}`)
}

const unchanged: Rung = async () => undefined

/**
 * The sixth version is the first that this app writes. One rung takes any file there, whichever version it has. Phones that are
 * there do not run it again, so each later change, such as another column, is a new rung at the end.
 */
export const RUNGS: ReadonlyArray<Rung> = [...Array<Rung>(5).fill(unchanged), toSixth]
