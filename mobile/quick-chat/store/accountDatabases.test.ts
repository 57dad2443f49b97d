import { beforeEach, expect, it } from "vitest"
import { openDatabase } from "../../platform/storage/databases/database.testing"
import type { Database } from "../../platform/storage/databases/databaseInTurns"
import { makeAccountDatabases } from "./accountDatabases"

let signedIn: string | null
let opens: Array<string>
let databases: Map<string, Database>
let store: ReturnType<typeof makeAccountDatabases>

/** Opens an account's file. Files survive closing, as on a phone. */
const open = async (account: string) => {
  opens.push(account)
  await new Promise((resolve) => setTimeout(resolve, 5))
  const database = databases.get(account) ?? (await openDatabase(account))
  databases.set(account, database)
  await database.exec("CREATE TABLE IF NOT EXISTS note (text TEXT)")
  return { ...database, close: () => database.exec("SELECT 1") }
}

const write = (text: string, account?: string) =>
  store.write((sql) => sql.run("INSERT INTO note VALUES (?)", text), account)
const notes = () =>
  store.read(["nothing"], async (sql) =>
    (await sql.all<{ text: string }>("SELECT text FROM note")).map(({ text }) => text)
  )

beforeEach(() => {
  signedIn = "A"
  opens = []
  databases = new Map()
  store = makeAccountDatabases({ accountId: () => signedIn, open })
})

it("opens a file once for all that ask, and shows nothing to whoever is not signed in", async () => {
  await Promise.all([write("1"), write("2"), notes()])
  expect(opens).toEqual(["A"])
  expect(await notes()).toEqual(["1", "2"])
  signedIn = null
  expect(await notes()).toEqual(["nothing"])
  await expect(write("3")).rejects.toThrow("对话需要登录账号")
})

it("what was asked for one account never lands in the file of the next", async () => {
  await write("from A")
  signedIn = "B"
  // B's file is still being opened, and A's turn ends only now.
  const [late, own] = await Promise.allSettled([write("late", "A"), write("from B")])
  expect([late.status, own.status]).toEqual(["fulfilled", "fulfilled"])
  await expect(write("too late", "A")).rejects.toThrow("对话账号已切换")
  expect(await notes()).toEqual(["from B"])
  signedIn = "A"
  expect(await notes()).toEqual(["from A", "late"])
})

it("lets those who are not done write before it closes, and gives rows to nobody else", async () => {
  await write("begun")
  const stay = store.beforeClosing(() => write("end", "A"))
  const reading = notes()
  signedIn = null
  await store.follow()
  expect(await reading).toEqual(["nothing"])
  stay()
  signedIn = "A"
  expect(await notes()).toEqual(["begun", "end"])
})

it("a file that could not be opened is tried again by the next who asks", async () => {
  let isBroken = true
  store = makeAccountDatabases({
    accountId: () => signedIn,
    open: (account) => (isBroken ? Promise.reject(new Error("disk")) : open(account))
  })
  await expect(write("1")).rejects.toThrow("disk")
  isBroken = false
  await write("2")
  expect(await notes()).toEqual(["2"])
})
