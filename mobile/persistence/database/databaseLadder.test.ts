import { DatabaseSync } from "node:sqlite"
import { expect, it } from "vitest"
import { databaseOver } from "../../platform/storage/databases/database.testing"
import { climb, type Rung } from "./databaseLadder"

const notes: Rung = (sql) => sql.exec("CREATE TABLE notes (text TEXT NOT NULL)")
const dates: Rung = (sql) => sql.exec("ALTER TABLE notes ADD COLUMN date TEXT")

const start = async (...rungs: ReadonlyArray<Rung>) => {
  const file = new DatabaseSync(":memory:")
  const database = databaseOver(file)
  await climb(database, rungs)
  return {
    climb: (...more: ReadonlyArray<Rung>) => climb(database, more),
    columns: async () =>
      (await database.all<{ name: string }>("PRAGMA table_info(notes)")).map(({ name }) => name),
    file
  }
}

it("does each step once, whatever version the file has", async () => {
  const { climb: open, columns } = await start(notes)
  await open(notes, dates)
  await open(notes, dates)
  expect(await columns()).toEqual(["text", "date"])
})

it("undoes a step that fails, and takes it again at the next start", async () => {
  const { climb: open, columns } = await start(notes)
  const broken: Rung = async (sql) => {
    await dates(sql)
    throw new Error("The disk is full.")
  }
  await expect(open(notes, broken)).rejects.toThrow("The disk is full.")
  expect(await columns()).toEqual(["text"])
  await open(notes, dates)
  expect(await columns()).toEqual(["text", "date"])
})

it("keeps what an unfinished step did, and goes no further", async () => {
  let isComplete = false
  const move: Rung = async (sql) => {
    await sql.run("INSERT INTO notes VALUES (?)", "moved")
    return isComplete ? undefined : "again"
  }
  const { climb: open, columns, file } = await start(notes, move, dates)
  expect(await columns()).toEqual(["text"])
  isComplete = true
  await open(notes, move, dates)
  expect(await columns()).toEqual(["text", "date"])
  expect(file.prepare("SELECT text FROM notes").all()).toHaveLength(2)
})
