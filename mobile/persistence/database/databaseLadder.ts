import type { Database, Sql } from "../../platform/storage/databases/databaseInTurns"

/**
 * Brings a database from one version to the next. If it answers "again", what it did stays, and the next start of the
 * app calls it once more.
 */
export type Rung = (sql: Sql) => Promise<unknown>

/**
 * - secure_delete: deleted rows often hold the text of a case, which must not stay readable in empty pages of the file.
 * - journal_size_limit: without it, the log beside the file never gets shorter.
 * - cache_size: in a browser, pages that have no room in memory are written again and again.
 */
const PRAGMAS = `
PRAGMA journal_mode = WAL;
PRAGMA journal_size_limit = 4000000;
PRAGMA cache_size = -8000;
PRAGMA foreign_keys = ON;
PRAGMA secure_delete = ON;`

/** Lets the file shrink later. Only for a new file: in one with tables this would write, and fail on a full disk. */
const prepareNewFile = async (database: Database): Promise<void> => {
  const file = await database.get<{ page_count: number }>("PRAGMA page_count")
  if (file?.page_count === 0) await database.exec("PRAGMA auto_vacuum = INCREMENTAL")
}

/**
 * Brings a database to the newest version: each rung takes effect as a whole, or not at all. A rung that was ever
 * released is never changed; a change of the tables is a new one at the end.
 */
export const climb = async (database: Database, rungs: ReadonlyArray<Rung>): Promise<void> => {
  await prepareNewFile(database)
  await database.exec(PRAGMAS)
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
