import type { Database, Sql } from "../../platform/storage/databases/databaseInTurns"

/**
 * Brings a database from one version to the next. If it answers "again", what it did stays, and the next start of the
 * app calls it once more.
 */
export type Rung = (sql: Sql) => Promise<unknown>

/**
 * Brings a database to the newest version: each rung takes effect as a whole, or not at all. A rung that was ever
 * released is never changed; a change of the tables is a new one at the end.
 */
export const climb = async (database: Database, rungs: ReadonlyArray<Rung>): Promise<void> => {
  // What is deleted here is often the text of a case. It must not stay readable in the free pages of the file.
  await database.exec("PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON; PRAGMA secure_delete = ON;")
  const row = await database.get<{ user_version: number }>("PRAGMA user_version")
  const version = row?.user_version ?? 0
  for (const [below, rung] of rungs.entries()) {
    if (below < version) continue
    const isOver = await database.transaction(async (sql) => {
      if ((await rung(sql)) === "again") return false
      await sql.exec(`PRAGMA user_version = ${below + 1}`)
      return true
    })
    if (!isOver) return
  }
}
