import { logFailure } from "@quarnix/shared/logFailure"
import { openDatabase, type OpenDatabase } from "../../platform/storage/databases/database"
import type { Database, Sql } from "../../platform/storage/databases/databaseInTurns"
import { replaceDatabase } from "../../platform/storage/databases/replaceDatabase"
import { climb, type Rung } from "./databaseLadder"

// SQLite refuses a whole table because of one damaged page. So all rows that can still be read are copied to a new file.

const says =
  (sentence: RegExp) =>
  (error: unknown): boolean =>
    error instanceof Error && sentence.test(error.message)

/** "malformed" alone would not do: SQLite also says it of bad JSON. */
const isDamage = says(/disk image is malformed|not a database/)

/** In a browser, some failures say no more than this, whatever their cause. */
const isUnexplained = says(/^Error \w+ing statement$/)

/** "no such column": the cache tables of the first versions have no `rowid`, by which `readTable` reads. */
const isUnreadable = says(/disk image is malformed|not a database|^Error \w+ing statement$|no such column/)

const ROWS_AT_ONCE = 20

type Row = Readonly<Record<string, string | number | null>> & { readonly row_id: number }

/** Gives `take` all rows that can be read, from both ends up to the damage. Answers whether that was the whole table. */
const readTable = async (
  from: Sql,
  table: string,
  columns: ReadonlyArray<string>,
  take: (rows: ReadonlyArray<Row>) => Promise<unknown>
): Promise<boolean> => {
  let [first, last, isWhole] = [Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER, true]
  for (const order of ["ASC", "DESC"]) {
    let most = ROWS_AT_ONCE
    const read = (wanted: ReadonlyArray<string>) =>
      from
        .all<Row>(
          `SELECT ${["rowid AS row_id", ...wanted].join(", ")} FROM ${table}
           WHERE rowid > ? AND rowid < ? ORDER BY rowid ${order} LIMIT ${most}`,
          first,
          last
        )
        .catch((error: unknown) => {
          if (isUnreadable(error)) return null
          throw error
        })
    for (;;) {
      const rows = await read(columns)
      isWhole &&= rows !== null
      if (rows === null && most > 1) {
        // One of these rows is damaged, not necessarily the first.
        most = 1
        continue
      }
      // If only a page in the middle of a long text is lost, the row's id can still be read, and so can the rows after it.
      const passed = rows ?? (await read([])) ?? []
      if (rows !== null && rows.length > 0) await take(rows)
      else most = ROWS_AT_ONCE
      const end = passed.at(-1)?.row_id
      if (end === undefined) break
      if (order === "ASC") first = end
      else last = end
    }
    if (isWhole) break
  }
  return isWhole
}

const columnsOf = async (sql: Sql, table: string): Promise<ReadonlyArray<string>> =>
  (await sql.all<{ readonly name: string }>("SELECT name FROM pragma_table_info(?)", table)).map(
    ({ name }) => name
  )

/** Copies all tables as far as they can be read. Answers whether that was everything. */
const copyAll = async (from: Sql, to: Sql): Promise<boolean> => {
  const tables = await to.all<{ readonly name: string }>(
    "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'"
  )
  let isWhole = true
  for (const { name } of tables) {
    const known = new Set(await columnsOf(from, name).catch(() => []))
    const columns = (await columnsOf(to, name)).filter((column) => known.has(column))
    // These rows are left from a time when the app ended in the middle of this.
    await to.run(`DELETE FROM ${name}`)
    const insert = (rows: ReadonlyArray<Row>) =>
      to.run(
        `INSERT OR IGNORE INTO ${name} (${columns.join(", ")})
         VALUES ${rows.map(() => `(${columns.map(() => "?").join(", ")})`).join(", ")}`,
        ...rows.flatMap((row) => columns.map((column) => row[column]!))
      )
    const isRead = columns.length > 0 && (await readTable(from, name, columns, insert))
    isWhole &&= isRead
  }
  return isWhole
}

/** Replaces a damaged database by a new one with all that can still be read. Answers whether that is everything. */
const mend = async (name: string, rungs: ReadonlyArray<Rung>): Promise<boolean> => {
  const mended = `${name}.mended`
  const to = await openDatabase(mended)
  let isWhole: boolean
  try {
    await climb(to, rungs)
    const from = await openDatabase(name)
    try {
      isWhole = await to.transaction((sql) => copyAll(from, sql))
    } finally {
      await from.close().catch(() => undefined)
    }
  } finally {
    await to.close()
  }
  await replaceDatabase(name, mended)
  return isWhole
}

export interface MendingOptions {
  readonly open?: OpenDatabase
  /** Called when some rows were lost, to put the remaining ones in order. */
  readonly onLost?: (database: Database) => Promise<void>
}

/**
 * Opens a database and brings it to the newest version. If its file turns out to be damaged, now or later, it is mended,
 * and whatever failed by that is done after all.
 */
export const openMending = async (
  name: string,
  rungs: ReadonlyArray<Rung>,
  { onLost, open = openDatabase }: MendingOptions = {}
): Promise<Database> => {
  const openWith = async (openFile: OpenDatabase, isAlone = false): Promise<Database> => {
    const database = await openFile(name)
    try {
      if (isAlone) await database.exec("PRAGMA locking_mode = EXCLUSIVE")
      await climb(database, rungs)
      return database
    } catch (error) {
      await database.close().catch(() => undefined)
      if (isAlone || isDamage(error)) throw error
      // On a full disk SQLite cannot make the file that connections share. A single connection needs none, and can read.
      return openWith(openDatabase, true)
    }
  }

  let mending: Promise<Database> | undefined
  /** Mends the database once. If that does not help, nothing does before the next start. */
  const mendOnce = (damaged?: Database) =>
    (mending ??= (async () => {
      await damaged?.close().catch(() => undefined)
      const isWhole = await mend(name, rungs).catch((error: unknown) => {
        logFailure("[database] could not be mended", error)
        return true
      })
      const database = await openWith(openDatabase)
      if (!isWhole) await onLost?.(database)
      return database
    })())

  const opened = await openWith(open).catch((error: unknown) => {
    if (isDamage(error)) return mendOnce()
    throw error
  })

  let isChecked = false
  const isFileDamaged = async (error: unknown): Promise<boolean> => {
    if (isDamage(error) || isChecked || !isUnexplained(error)) return isDamage(error)
    isChecked = true
    const found = await opened
      .get<{ readonly quick_check: string }>("PRAGMA quick_check(1)")
      .catch(() => null)
    return found !== null && found.quick_check !== "ok"
  }

  const call = async <A>(use: (database: Database) => Promise<A>): Promise<A> => {
    const mended = mending
    try {
      return await use(await (mended ?? opened))
    } catch (error) {
      // Another call may have found the damage meanwhile.
      const isMending = mending !== undefined || (await isFileDamaged(error))
      if (mended !== undefined || !isMending) throw error
      return use(await mendOnce(opened))
    }
  }
  return {
    exec: (sql) => call((database) => database.exec(sql)),
    run: (...statement) => call((database) => database.run(...statement)),
    get: (...statement) => call((database) => database.get(...statement)),
    all: (...statement) => call((database) => database.all(...statement)),
    transaction: (work) => call((database) => database.transaction(work)),
    close: () => call((database) => database.close())
  }
}
