import { DatabaseSync } from "node:sqlite"
import type { OpenDatabase } from "./database"
import { type Database, databaseInTurns } from "./databaseInTurns"

/** A database over Node's own engine, for tests. */
export const databaseOver = (connection: DatabaseSync): Database =>
  databaseInTurns({
    exec: async (sql) => connection.exec(sql),
    run: async (sql, ...values) => {
      const { changes, lastInsertRowid } = connection.prepare(sql).run(...values)
      return { changes: Number(changes), lastInsertRowId: Number(lastInsertRowid) }
    },
    get: async <Row>(sql: string, ...values: ReadonlyArray<string | number | null | Uint8Array>) =>
      (connection.prepare(sql).get(...values) as Row | undefined) ?? null,
    all: async <Row>(sql: string, ...values: ReadonlyArray<string | number | null | Uint8Array>) =>
      connection.prepare(sql).all(...values) as Array<Row>,
    close: async () => connection.close()
  })

/** A new, empty database in memory each time. */
export const openDatabase: OpenDatabase = async () => databaseOver(new DatabaseSync(":memory:"))
