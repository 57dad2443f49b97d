import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { clearAttachmentChunkCache, ensureLocalAttachmentFile } from "./assetUrlAttachments"

const office = EnvironmentId.make("office")
/** What the computer holds now, of which it hands out four bytes at a time. */
let content = ""
let version = 1
const readChunk = vi.fn(async ({ offset }: { readonly offset: number }) => ({
  data: bytesToBase64Url(new TextEncoder().encode(content.slice(offset, offset + 4))),
  totalBytes: content.length,
  version: String(version),
  name: "判决书.PDF"
}))

const fetched = async (attachmentId = "a", environmentId = office) => {
  const path = await ensureLocalAttachmentFile({ environmentId, attachmentId, readChunk })
  return { path, text: await files.readText(path) }
}

beforeEach(async () => {
  await clearAttachmentChunkCache()
  readChunk.mockClear()
  content = "0123456789"
})

it("is fetched once by all who want it, and never again", async () => {
  const [first, second] = await Promise.all([fetched(), fetched()])
  expect(first.text).toBe(content)
  expect([second, await fetched()]).toEqual([first, first])
  expect(readChunk).toHaveBeenCalledTimes(3)
})

it("is never half of one and half of another", async () => {
  readChunk.mockImplementationOnce(async () => {
    const first = await readChunk.getMockImplementation()!({ offset: 0 })
    version++
    return first
  })
  await expect(fetched()).rejects.toThrow("附件在读取过程中发生变化，请重试。")
  expect(await files.list("cache/attachments/office")).toEqual([])
})

it("lies in the folder of its computer, whatever that calls itself, and goes with it", async () => {
  const strange = ["..", "a/../b", "."].map((id) => EnvironmentId.make(id))
  for (const id of [office, ...strange]) await fetched("a", id)
  expect(await files.list("cache/attachments")).toHaveLength(4)
  for (const id of strange) await clearAttachmentChunkCache(id)
  expect((await files.list("cache/attachments")).map(({ name }) => name)).toEqual(["office"])
  // Downloads that are under way are deleted as well.
  const coming = fetched("b")
  await clearAttachmentChunkCache(office)
  await coming
  expect(await files.list("cache/attachments")).toEqual([])
})

it("those that came last stay, as far as there is room", async () => {
  const home = EnvironmentId.make("home")
  const file = (name: string, modifiedAt: number) => ({ name, modifiedAt, size: 2e8, isDirectory: false })
  vi.spyOn(files, "list").mockResolvedValueOnce([
    file("old", 1),
    file("newest", 4),
    file("older", 2),
    file("newer", 3)
  ])
  const remove = vi.spyOn(files, "remove")
  await fetched("a", home)
  expect(remove.mock.calls).toEqual([["cache/attachments/home/older"], ["cache/attachments/home/old"]])
})
