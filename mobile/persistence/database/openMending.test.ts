import { readFileSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { expect, it, vi } from "vitest"
import { temporaryFolder } from "../../../sandbox/temporaryFolder.testing.ts"
import type { OpenDatabase } from "../../platform/storage/databases/database"
import type { Database } from "../../platform/storage/databases/databaseInTurns"
import { diskDatabasesIn } from "../../platform/storage/databases/diskDatabases.testing"
import type { Rung } from "./databaseLadder"

const PAGE = 4096
const ROWS = 300
/** No page holds more rows than this. */
const ROWS_OF_PAGE = 25

const rungs: ReadonlyArray<Rung> = [
  (sql) =>
    sql.exec(`
CREATE TABLE seen (id TEXT PRIMARY KEY) WITHOUT ROWID;
CREATE TABLE note (id TEXT PRIMARY KEY, text TEXT NOT NULL, at INTEGER);`)
]

const start = async (folder: string, change = (database: Database) => database) => {
  vi.resetModules()
  const { openDatabase: open, replaceDatabase } = diskDatabasesIn(folder)
  const openDatabase: OpenDatabase = async (name) => change(await open(name))
  vi.doMock("../../platform/storage/databases/database", () => ({ openDatabase }))
  vi.doMock("../../platform/storage/databases/replaceDatabase", () => ({ replaceDatabase }))
  const { openMending } = await import("./openMending")
  const onLost = vi.fn(async () => undefined)
  const database = await openMending("notes.db", rungs, { onLost })
  const count = async () => (await database.all("SELECT * FROM note ORDER BY text")).length
  const add = (id: string, text: string) => database.run("INSERT INTO note VALUES (?, ?, 1)", id, text)
  return { database, count, add, onLost }
}

it("wherever the file is damaged, hardly more than that place is lost, and writing goes on", async () => {
  const folder = temporaryFolder()
  const first = await start(folder)
  for (let index = 0; index < ROWS; index++) {
    // Some texts are longer than a page.
    await first.add(`${index}`, "案".repeat(index % 50 === 0 ? 3000 : 60))
  }
  await first.database.close()
  const file = path.join(folder, "notes.db")
  const sound = readFileSync(file)
  const left: Array<number> = []
  for (let page = 0; page < sound.length / PAGE; page++) {
    const damaged = Buffer.from(sound)
    damaged.fill(0x5a, page * PAGE, page * PAGE + 600)
    writeFileSync(file, damaged)
    const { add, count, database, onLost } = await start(folder)
    const [found] = await Promise.all([count(), database.get("SELECT max(at) FROM note")])
    left.push(found)
    await add("new", "x")
    expect(await count()).toBe(left.at(-1)! + 1)
    if (left.at(-1)! < ROWS) expect(onLost).toHaveBeenCalledOnce()
    await database.close()
  }
  // No row is found if the header of the file is damaged, or the root page of the table.
  const [header, root, ...others] = left.toSorted((a, b) => a - b)
  expect([header, root]).toEqual([0, 0])
  expect(others[0]).toBeGreaterThanOrEqual(ROWS - ROWS_OF_PAGE)
})

it("a full disk keeps nobody from reading", async () => {
  const folder = temporaryFolder()
  const first = await start(folder)
  await first.add("a", "x")
  await first.database.close()
  // SQLite cannot make the file that connections share. Without exclusive locking every call fails.
  const onFullDisk = (database: Database): Database => {
    let isAlone = false
    return {
      ...database,
      exec: async (sql) => {
        isAlone ||= sql.includes("locking_mode = EXCLUSIVE")
        if (isAlone) await database.exec(sql)
        else throw new Error("disk I/O error")
      },
      get: (...statement) =>
        isAlone ? database.get(...statement) : Promise.reject(new Error("disk I/O error"))
    }
  }
  expect(await (await start(folder, onFullDisk)).count()).toBe(1)
})
