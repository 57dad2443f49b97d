import { expect, it } from "vitest"
import { PART_BYTES, splitSecrets } from "./splitSecrets"

/** Refuses what the device's store refuses, and dies for good after the given number of changes. */
const deviceStore = (content = new Map<string, string>(), changesLeft = Infinity) => {
  const change = (apply: () => void) => {
    if (changesLeft-- <= 0) throw new Error("killed")
    apply()
  }
  return {
    content,
    getItem: async (key: string) => content.get(key) ?? null,
    setItem: async (key: string, value: string) =>
      change(() => {
        expect(key).toMatch(/^[\w.-]+$/)
        expect(new TextEncoder().encode(value).length).toBeLessThanOrEqual(2048)
        expect(value.isWellFormed()).toBe(true)
        content.set(key, value)
      }),
    removeItem: async (key: string) => change(() => void content.delete(key))
  }
}

const short = "令牌"
const long = `x${"案件𠮷".repeat(1000)}`
const longer = `x${"期限".repeat(2500)}`

it.each([
  ["a short value", short, 1],
  ["a long value of characters that must not be cut", long, 7],
  ["a value that looks like the store's own mark", "\u0001parts:a3", 2],
  ["an empty value", "", 1]
])("keeps %s and leaves nothing behind", async (_, value, entries) => {
  const device = deviceStore()
  const storage = splitSecrets(device)
  await storage.setItem("veskora.session", longer)
  await storage.setItem("veskora.session", value)
  expect(await storage.getItem("veskora.session")).toBe(value)
  expect(device.content.size).toBe(entries)
  await storage.removeItem("veskora.session")
  expect(await storage.getItem("veskora.session")).toBeNull()
  expect(device.content.size).toBe(0)
})

it.each([
  ["long over long", long, longer],
  ["long over short", short, longer],
  ["short over long", long, short],
  ["removal of a long value", long, null]
])("%s: killed at any step, the old value or the new one is there", async (_, before, after) => {
  const original = deviceStore()
  await splitSecrets(original).setItem("k", before)

  const seen = new Set<string | null>()
  for (let steps = 0, finished = false; !finished; steps++) {
    const content = new Map(original.content)
    const dying = splitSecrets(deviceStore(content, steps))
    const write = after === null ? dying.removeItem("k") : dying.setItem("k", after)
    finished = await write.then(
      () => true,
      () => false
    )
    const reopened = splitSecrets(deviceStore(content))
    const found = await reopened.getItem("k")
    expect([before, after]).toContain(found)
    seen.add(found)
    // What the killed write left lying goes with the next one.
    await reopened.removeItem("k")
    expect(content.size).toBe(0)
  }
  expect(seen).toEqual(new Set([before, after]))
})

it("lets no reader see the parts of two values while they change", async () => {
  const storage = splitSecrets(deviceStore())
  await storage.setItem("k", long)
  const changes = [storage.setItem("k", longer), storage.getItem("k"), storage.setItem("k", short)]
  expect(await Promise.all([...changes, storage.getItem("k")])).toEqual([undefined, longer, undefined, short])
})

it("a value of which a part is lost counts as missing, and can be written anew", async () => {
  const device = deviceStore()
  const storage = splitSecrets(device)
  await storage.setItem("k", long)
  device.content.delete([...device.content.keys()].find((key) => key.endsWith("2"))!)
  expect(await storage.getItem("k")).toBeNull()
  await storage.setItem("k", longer)
  expect(await storage.getItem("k")).toBe(longer)
})

it("splits only what is too long for one entry", async () => {
  const device = deviceStore()
  await splitSecrets(device).setItem("k", "x".repeat(PART_BYTES))
  expect(device.content.size).toBe(1)
})
