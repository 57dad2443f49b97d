import { beforeEach, expect, it } from "vitest"
import { secureStorage } from "../../platform/storage/secrets/secureStorage"
import { createSyncKeyStore, type SyncKeyStoreOptions } from "./syncKeyStore"

const keyOf = (letter: string) => letter.repeat(43)

const store = (
  answers: Array<{ readonly did: string; readonly syncKey: string } | Error>,
  computers: Partial<Pick<SyncKeyStoreOptions, "isPaired" | "pairedWith">> = {}
) => {
  let asked = 0
  return {
    asked: () => asked,
    ...createSyncKeyStore({
      storage: secureStorage,
      ask: async () => {
        asked += 1
        const answer = answers.shift() ?? new Error("no more answers")
        if (answer instanceof Error) throw answer
        return answer
      },
      isPaired: () => true,
      pairedWith: () => undefined,
      ...computers,
      now: Date.now,
      onChange: () => undefined
    })
  }
}

beforeEach(() => store([]).clear())

it("a computer is asked once, and again when its key no longer opens what it publishes", async () => {
  const first = store([
    new Error("connection lost"),
    { did: "did", syncKey: "too short" },
    { did: "did", syncKey: keyOf("A") },
    { did: "did", syncKey: keyOf("E") }
  ])
  expect(await first.ensure("office")).toBeNull()
  expect(await first.ensure("office")).toBeNull()
  const both = await Promise.all([first.ensure("office"), first.ensure("office")])
  expect(both.map((key) => key?.syncKey)).toEqual([keyOf("A"), keyOf("A")])
  await first.ensure("office")
  expect(first.asked()).toBe(3)

  // After a restart the key is there, and so is the doubt.
  await first.doubt("did")
  expect((await store([]).load()).map(({ isDoubted, syncKey }) => [syncKey, isDoubted])).toEqual([
    [keyOf("A"), true]
  ])
  expect(await first.ensure("office")).toMatchObject({ syncKey: keyOf("E") })
  // When the computer answers with the same key again, that key is no longer doubted.
  await first.doubt("did")
  const asked = store([{ did: "did", syncKey: keyOf("E") }])
  await asked.ensure("office")
  const restarted = store([])
  expect(await restarted.ensure("office")).toMatchObject({ syncKey: keyOf("E") })
  expect(restarted.asked()).toBe(0)
  await restarted.removeEnvironment("office")
  expect(await store([]).load()).toEqual([])
})

it("a computer that was set up and paired anew is asked for the key of its new mailbox", async () => {
  await store([{ did: "before", syncKey: keyOf("A") }]).ensure("office")
  const answers = [{ did: "now", syncKey: keyOf("E") }]
  const again = store(answers)
  await again.doubt("office")
  for (const _ of [1, 2]) expect(await again.ensure("office")).toMatchObject({ did: "now" })
  expect(again.asked()).toBe(1)
  expect((await store([]).load()).map(({ did }) => did)).toEqual(["now"])
})

it("two computers that answer at once are both remembered", async () => {
  const keys = store([
    { did: "one", syncKey: keyOf("A") },
    { did: "two", syncKey: keyOf("E") }
  ])
  await Promise.all([keys.ensure("office"), keys.ensure("home")])
  expect((await store([]).load()).map(({ did }) => did)).toEqual(["one", "two"])
})

it.each([
  ["the first that named it", {}, "office"],
  ["the one that was paired with it", { pairedWith: () => "impostor" }, "impostor"],
  ["the next, once the first is removed", { isPaired: () => false }, "impostor"]
] as const)("of two computers that name one mailbox it belongs to %s", async (_, computers, owner) => {
  await store([{ did: "did", syncKey: keyOf("A") }]).ensure("office")
  const next = store([{ did: "did", syncKey: keyOf("E") }], computers)
  expect(await next.ensure("impostor")).toEqual(
    owner === "impostor" ? expect.objectContaining({ syncKey: keyOf("E") }) : null
  )
  expect((await store([]).load()).map(({ environmentId }) => environmentId)).toEqual([owner])
})
