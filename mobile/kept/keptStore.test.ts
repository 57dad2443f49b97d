import { settled } from "@quarnix/shared/settled.testing"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../platform/storage/files/files"
import { createKeptStore, keptName } from "./keptStore"

const isText = (value: unknown): value is string => typeof value === "string"

/** The app of a lawyer, from its start on. */
const start = async (account: string, used = files, onUnsaved = () => {}) => {
  const store = createKeptStore({
    files: used,
    onUnsaved,
    accountId: () => account,
    isLasting: (name) => name.endsWith("done")
  })
  await store.ensureRead().catch(() => undefined)
  return store
}

const CLAUSE = keptName("office", "clause")

beforeEach(() => files.remove("document/kept"))

it("is there after a restart, for its owner alone", async () => {
  const app = await start("沈律师")
  app.keep(CLAUSE, "改了一半")
  await app.flush()
  const other = await start("../沈律师")
  expect(other.get(CLAUSE, isText)).toBeUndefined()
  other.keep(CLAUSE, "别人的")
  await other.flush()
  expect((await start("沈律师")).get(CLAUSE, isText)).toBe("改了一半")
})

it("forgets what was not touched for longest, and what belongs to a removed computer", async () => {
  const app = await start("沈律师")
  app.keep(keptName("office", "done"), "waits")
  for (let count = 0; count < 200; count++) app.keep(keptName("home", `${count}`), count)
  app.keep(keptName("home", "0"), "again")
  app.keep(keptName("home-2", "a"), "a")
  await app.flush()
  const next = await start("沈律师")
  const there = (...name: ReadonlyArray<string>) =>
    next.get(keptName(...name), (value): value is unknown => value !== undefined) !== undefined
  expect([there("home", "0"), there("home", "1"), there("home", "2")]).toEqual([true, false, true])
  expect(there("office", "done")).toBe(true)
  // A lasting value was sent already, so it does not count as begun.
  expect([next.isBegun("office"), next.isBegun("home"), next.isBegun("home-")]).toEqual([false, true, false])
  next.forget("home")
  expect([there("home", "0"), there("home-2", "a")]).toEqual([false, true])
})

it.each([
  ["damaged", "[[", undefined],
  [
    "of a version with other values",
    JSON.stringify([
      [CLAUSE, { text: "旧" }],
      ["b", "还在"]
    ]),
    "还在"
  ]
])("a file that is %s holds nobody up", async (_, text, kept) => {
  const app = await start("沈律师")
  app.keep("a", "a")
  await app.flush()
  const [folder] = await files.list("document/kept")
  await files.write(`document/kept/${folder!.name}/kept.json`, text)
  const next = await start("沈律师")
  expect([next.isReady(), next.get(CLAUSE, isText), next.get("b", isText)]).toEqual([true, undefined, kept])
})

it("writes nothing over what it could not read yet", async () => {
  const app = await start("沈律师")
  app.keep("old", "旧的")
  app.keep("new", "改之前")
  await app.flush()
  const readText = vi.fn(files.readText).mockRejectedValueOnce(new Error("locked"))
  const next = await start("沈律师", { ...files, readText })
  expect(next.isReady()).toBe(true)
  next.keep("new", "新的")
  await next.flush()
  const last = await start("沈律师")
  expect([last.get("old", isText), last.get("new", isText)]).toEqual(["旧的", "新的"])
})

it("says once that a full disk has not taken what was typed", async () => {
  const write = vi.fn(files.write).mockRejectedValue(new Error("存储空间不足"))
  const onUnsaved = vi.fn()
  const app = await start("沈律师", { ...files, write }, onUnsaved)
  // Only a lasting value is kept, of which a computer is being told. The user has typed nothing yet.
  app.keep(keptName("office", "done"), "置顶")
  await vi.waitFor(() => expect(write).toHaveBeenCalled())
  await settled()
  expect(onUnsaved).not.toHaveBeenCalled()
  for (const text of ["改", "改了一半"]) {
    app.keep(CLAUSE, text)
    await vi.waitFor(() =>
      expect(write).toHaveBeenLastCalledWith(expect.anything(), expect.stringContaining(`"${text}"`))
    )
  }
  await expect.poll(() => onUnsaved.mock.calls.length).toBe(1)
  write.mockReset().mockImplementation(files.write)
  await app.flush()
  expect((await start("沈律师")).get(CLAUSE, isText)).toBe("改了一半")
})
