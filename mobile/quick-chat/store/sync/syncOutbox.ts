import { quickChatDatabase } from "../quickChatDatabase"
import { abandoning } from "../quickChatTables"
import { outboxEntries, type OutboxRow, type QuickSyncOutboxEntry, writeQuickSyncOutbox } from "./outboxRows"

const { read, write } = quickChatDatabase

const THIS_ENVELOPE = "envelope_id = ?"
const REMOVE = `DELETE FROM quick_sync_outbox WHERE ${THIS_ENVELOPE}`

export const listQuickSyncOutbox = (): Promise<ReadonlyArray<QuickSyncOutboxEntry>> =>
  read([], async (sql) =>
    (await sql.all<OutboxRow>("SELECT * FROM quick_sync_outbox")).flatMap(outboxEntries)
  )

export const putQuickSyncOutbox = (entry: QuickSyncOutboxEntry): Promise<void> =>
  write((sql) => writeQuickSyncOutbox(sql, entry))

/** For what was sealed once more under another id. */
export const replaceQuickSyncOutbox = (envelopeId: string, entry: QuickSyncOutboxEntry): Promise<void> =>
  write(async (sql) => {
    await sql.run(REMOVE, envelopeId)
    await writeQuickSyncOutbox(sql, entry)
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
