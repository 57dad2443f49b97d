import { settled } from "@quarnix/shared/settled.testing"
import { expect, it } from "vitest"
import { openDatabase } from "./database.testing"

const openLedger = async () => {
  const database = await openDatabase(":memory:")
  await database.exec("CREATE TABLE entry (id INTEGER PRIMARY KEY, amount INTEGER NOT NULL)")
  const amounts = async () =>
    (await database.all<{ amount: number }>("SELECT amount FROM entry ORDER BY id")).map((row) => row.amount)
  return { database, amounts }
}

it("keeps statements from elsewhere out of a transaction that is then undone", async () => {
  const { database, amounts } = await openLedger()
  const failing = database.transaction(async (sql) => {
    await sql.run("INSERT INTO entry (amount) VALUES (?)", 1)
    await settled()
    throw new Error("changed its mind")
  })
  const meanwhile = database.run("INSERT INTO entry (amount) VALUES (?)", 2)
  await expect(failing).rejects.toThrow("changed its mind")
  await meanwhile
  expect(await amounts()).toEqual([2])
})

it("commits what a transaction did and gives back its result", async () => {
  const { database, amounts } = await openLedger()
  const total = await database.transaction(async (sql) => {
    await sql.run("INSERT INTO entry (amount) VALUES (?), (?)", 3, 4)
    return sql.get<{ total: number }>("SELECT sum(amount) AS total FROM entry")
  })
  expect(total).toMatchObject({ total: 7 })
  expect(await amounts()).toEqual([3, 4])
})

it("refuses a statement that a transaction left running behind it", async () => {
  const { database, amounts } = await openLedger()
  const left = await database.transaction(async (sql) => ({ runLate: () => sql.run("DELETE FROM entry") }))
  await database.run("INSERT INTO entry (amount) VALUES (?)", 5)
  await expect(left.runLate()).rejects.toThrow("has ended")
  expect(await amounts()).toEqual([5])
})

it("goes on after a statement that fails", async () => {
  const { database, amounts } = await openLedger()
  await expect(database.run("INSERT INTO entry (amount) VALUES (?)", null)).rejects.toThrow()
  await expect(database.transaction((sql) => sql.exec("INSERT INTO nowhere VALUES (1)"))).rejects.toThrow()
  await database.transaction((sql) => sql.run("INSERT INTO entry (amount) VALUES (?)", 6))
  expect(await amounts()).toEqual([6])
  expect(await database.get("SELECT amount FROM entry WHERE amount = ?", 7)).toBeNull()
})
