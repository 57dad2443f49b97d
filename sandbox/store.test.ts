import { expect, it } from "vitest"
import { atomically, layOutTables, openStore } from "./store.ts"
import { temporaryFolder } from "./temporaryFolder.testing.ts"

it("keeps what was written, adds later steps only, and drops a step that failed half-way", () => {
  const data = temporaryFolder()
  const first = openStore(data)
  layOutTables(first, "notes", ["CREATE TABLE notes (text TEXT) STRICT"])
  first.exec("INSERT INTO notes VALUES ('一')")
  expect(() =>
    atomically(first, () => {
      atomically(first, () => first.exec("INSERT INTO notes VALUES ('二')"))
      throw new Error("cut off")
    })
  ).toThrow("cut off")
  first.close()

  const second = openStore(data)
  layOutTables(second, "notes", [
    "CREATE TABLE notes (text TEXT) STRICT",
    "ALTER TABLE notes ADD COLUMN pinned INTEGER NOT NULL DEFAULT 1"
  ])
  expect(second.prepare("SELECT * FROM notes").all()).toEqual([{ text: "一", pinned: 1 }])
  second.close()
})

it("refuses a folder that another sandbox is using", () => {
  const data = temporaryFolder()
  const first = openStore(data)
  expect(() => openStore(data)).toThrow("Another sandbox is using")
  first.close()
  openStore(data).close()
})
