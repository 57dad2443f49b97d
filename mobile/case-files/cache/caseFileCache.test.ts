import { EnvironmentRpcUnavailableError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import {
  type CaseFileChunkClient,
  chooseCaseFile,
  clearCaseFileCache,
  ensureLocalCaseFile,
  inspectCaseFileCache,
  listCachedCaseFiles,
  moveSavedCaseFiles,
  subscribeCaseFileCache,
  type EnsureLocalCaseFileOptions
} from "./caseFileCache"

const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]

/** The files that the computer has now, by path. It hands out four bytes at a time. */
let contents: Record<string, string> = {}
const readChunk = vi.fn<CaseFileChunkClient["readChunk"]>(async ({ cwd, length, offset, relativePath }) => {
  await new Promise((resolve) => setTimeout(resolve))
  const content = contents[`${cwd}/${relativePath}`]
  if (content === undefined) throw new VeskoraCaseFileError({ reason: "not_found", message: "gone" })
  return {
    data: bytesToBase64Url(new TextEncoder().encode(content.slice(offset, offset + length))),
    totalBytes: content.length,
    version: content,
    name: "证据.PDF",
    mimeType: "application/pdf"
  }
})

const fetchFile = (more: Partial<EnsureLocalCaseFileOptions> = {}) =>
  ensureLocalCaseFile({
    client: { readChunk },
    environmentId: office,
    cwd: "/loan",
    relativePath: "图片/证据.pdf",
    name: "证据.pdf",
    chunkBytes: 4,
    ...more
  })

const away = new EnvironmentRpcUnavailableError({ environmentId: office, message: "away" })

beforeEach(async () => {
  await clearCaseFileCache()
  readChunk.mockClear()
  contents = { "/loan/图片/证据.pdf": "loan 123", "/divorce/图片/证据.pdf": "divorce!" }
})

it("is one download for all who wait, which ends with the last of them", async () => {
  const [first, second] = [new AbortController(), new AbortController()]
  const onProgress = vi.fn((received: number) => received === 4 && first.abort())
  const waiting = [fetchFile({ signal: first.signal }), fetchFile({ signal: second.signal, onProgress })]
  const [left, stayed] = await Promise.allSettled(waiting)
  expect(left).toMatchObject({ status: "rejected", reason: { name: "AbortError" } })
  expect(stayed).toMatchObject({ status: "fulfilled", value: { totalBytes: 8 } })
  expect(onProgress.mock.calls).toEqual([
    [4, 8],
    [8, 8]
  ])
  expect(readChunk).toHaveBeenCalledTimes(2)

  await clearCaseFileCache()
  const alone = new AbortController()
  const given = fetchFile({ signal: alone.signal, onProgress: () => alone.abort() })
  await expect(given).rejects.toMatchObject({ name: "AbortError" })
  // A new call right after that must get the whole file, and not the rest of the cancelled download.
  expect(await files.readText((await fetchFile()).path)).toBe("loan 123")
})

it("never opens a file of one case in another, and opens what has come without its computer", async () => {
  const texts = await Promise.all(
    ["/loan", "/divorce"].map(async (cwd) => files.readText((await fetchFile({ cwd })).path))
  )
  expect(texts).toEqual(["loan 123", "divorce!"])
  expect(await fetchFile()).not.toHaveProperty("offlineCopy")
  readChunk.mockRejectedValueOnce(away).mockRejectedValueOnce(away).mockRejectedValueOnce(away)
  const copy = await fetchFile({ cwd: "/divorce" })
  expect(copy.offlineCopy?.savedAt).toMatch(/Z$/)
  expect(await files.readText(copy.path)).toBe("divorce!")
  await expect(fetchFile({ exportFormat: "docx" })).rejects.toBe(away)
  await files.remove(copy.path)
  await expect(fetchFile({ cwd: "/divorce" })).rejects.toBe(away)
})

it("has one copy of a file, however often that was changed, and it stays one that was saved by hand", async () => {
  await fetchFile({ cwd: "/divorce" })
  await fetchFile()
  await chooseCaseFile({ environmentId: office, cwd: "/loan", relativePath: "图片/证据.pdf" })
  for (const content of ["loan 123", "loan 1234", "loan 12345"]) {
    contents["/loan/图片/证据.pdf"] = content
    expect(await files.readText((await fetchFile()).path)).toBe(content)
  }
  expect(await inspectCaseFileCache()).toEqual({ fileCount: 2, totalBytes: 18 })
  const kept = await listCachedCaseFiles(office)
  expect(kept.map(({ cwd, isChosen }) => [cwd, isChosen])).toEqual([
    ["/divorce", false],
    ["/loan", true]
  ])
  // After a year there are thousands of files, so each look at the disk counts.
  const looks = vi.spyOn(files, "info")
  expect(await listCachedCaseFiles(office, ({ cwd }) => cwd === "/divorce")).toHaveLength(1)
  expect(looks).toHaveBeenCalledOnce()
  looks.mockRestore()

  // Phones empty their caches, mostly when the disk is full.
  await files.remove("cache/case-files")
  const noRoom = vi.spyOn(files, "copy").mockRejectedValue(new Error("full"))
  readChunk.mockRejectedValueOnce(away)
  expect(await files.readText((await fetchFile()).path)).toBe("loan 12345")
  expect(await listCachedCaseFiles(office)).toMatchObject([{ cwd: "/loan" }])
  noRoom.mockRestore()
})

it("keeps one copy of what was saved, also with an earlier version, where phones do not clean up", async () => {
  await fetchFile({ cwd: "/divorce" })
  const { path } = await fetchFile()
  const noRoom = vi.spyOn(files, "copy").mockRejectedValue(new Error("full"))
  const loan = { environmentId: office, cwd: "/loan", relativePath: "图片/证据.pdf" }
  await chooseCaseFile(loan)
  await moveSavedCaseFiles(() => [])
  noRoom.mockRestore()
  // While it is open, it is there twice. After a year the list is long, and is not written anew for each file.
  const writes = vi.spyOn(files, "write")
  await moveSavedCaseFiles(() => [loan])
  expect(writes).not.toHaveBeenCalled()
  writes.mockRestore()
  expect(await files.info(path)).not.toBeNull()
  expect((await inspectCaseFileCache()).fileCount).toBe(3)
  await moveSavedCaseFiles(() => [])
  expect((await inspectCaseFileCache()).fileCount).toBe(2)
  await files.remove("cache/case-files")
  const [kept, ...others] = await listCachedCaseFiles(office)
  expect(others).toEqual([])
  expect(await files.readText(kept!.path)).toBe("loan 123")
})

it("keeps what was saved also if a later version has saved something of a new kind", async () => {
  await fetchFile()
  await fetchFile({ cwd: "/divorce" })
  const list = "document/case-files/office/manifest.json"
  const text = (await files.readText(list))!
  await files.write(list, text.replace('"cwd":"/divorce"', '"cwd":"/divorce","exportFormat":"ofd"'))
  expect(await listCachedCaseFiles(office)).toMatchObject([{ cwd: "/loan" }])
})

it("keeps what was saved with an earlier version, which had its list in the cache and did not note that", async () => {
  await fetchFile()
  const list = await files.readText("document/case-files/office/manifest.json")
  await files.remove("document/case-files")
  await files.write("cache/case-files/office/manifest.json", list!.replace(',"isChosen":false', ""))
  await moveSavedCaseFiles(() => [])
  await files.remove("cache/case-files")
  expect(await listCachedCaseFiles(office)).toHaveLength(1)
})

it("keeps the new version of a saved file also if there is no room for copies, and the old one is gone after a sudden end", async () => {
  await fetchFile()
  await chooseCaseFile({ environmentId: office, cwd: "/loan", relativePath: "图片/证据.pdf" })
  contents["/loan/图片/证据.pdf"] = "loan 1234"
  const noRoom = vi.spyOn(files, "copy").mockRejectedValue(new Error("full"))
  const end = vi.spyOn(files, "remove").mockRejectedValue(new Error("ended"))
  await fetchFile()
  noRoom.mockRestore()
  end.mockRestore()
  await files.remove("cache/case-files")
  await moveSavedCaseFiles(() => [])
  expect(await listCachedCaseFiles(office)).toMatchObject([{ version: "loan 1234" }])
  expect((await inspectCaseFileCache()).fileCount).toBe(1)
})

it("tells of a file once, also who begins to listen anew whenever told", async () => {
  let told = 0
  let leave = () => {}
  const listen = () => {
    leave()
    leave = told > 5 ? () => {} : subscribeCaseFileCache(() => void (told++, listen()))
  }
  listen()
  await fetchFile()
  leave()
  expect(told).toBe(1)
})

it("knows that there is a newer version of a file, once a part of that has come", async () => {
  const isOutdated = async () => (await listCachedCaseFiles(office))[0]?.isOutdated ?? false
  await fetchFile()
  expect(await isOutdated()).toBe(false)
  contents["/loan/图片/证据.pdf"] = "loan 12345"
  const whole = readChunk.getMockImplementation()!
  readChunk.mockImplementationOnce(whole).mockRejectedValue(away)
  await expect(fetchFile()).rejects.toThrow()
  expect(await isOutdated()).toBe(true)
  readChunk.mockReset().mockImplementation(whole)
  await fetchFile()
  expect(await isOutdated()).toBe(false)
})

it("says why a file did not come, and leaves no half of one", async () => {
  const whole = readChunk.getMockImplementation()!
  readChunk.mockImplementation(async (range) => ({
    ...(await whole(range)),
    ...(range.offset > 0 && { version: "2" })
  }))
  await expect(fetchFile()).rejects.toThrow("文件在读取过程中发生变化，请重试。")
  readChunk.mockImplementation(whole)
  contents = {}
  await expect(fetchFile()).rejects.toThrow("文件不存在或已被移动")
  expect(await inspectCaseFileCache()).toEqual({ fileCount: 0, totalBytes: 0 })
})

it("clears at once what a computer has stopped sending, and writes nothing more into a folder that goes", async () => {
  const { remove, writePieces } = files
  let writing = 0
  const spies = [
    vi.spyOn(files, "writePieces").mockImplementation(async (...file) => {
      writing += 1
      await writePieces(...file).finally(() => (writing -= 1))
    }),
    // Browsers refuse to remove a file while one is being written.
    vi.spyOn(files, "remove").mockImplementation(async (path) => {
      if (writing > 0) throw new Error("NoModificationAllowedError")
      await remove(path)
    })
  ]
  const silent = Promise.withResolvers<void>()
  readChunk.mockImplementationOnce(readChunk.getMockImplementation()!).mockImplementationOnce(() => {
    silent.resolve()
    return new Promise(() => {})
  })
  const [coming] = [Promise.allSettled([fetchFile()]), await silent.promise]
  await clearCaseFileCache()
  expect(await coming).toMatchObject([{ reason: { name: "AbortError" } }])
  for (const spy of spies) spy.mockRestore()
})

it("clears one computer with what is on its way, and goes on where a manifest is damaged", async () => {
  await fetchFile({ environmentId: home })
  const coming = fetchFile()
  const [ended] = await Promise.allSettled([coming, clearCaseFileCache(office)])
  expect(ended).toMatchObject({ reason: { name: "AbortError" } })
  expect([await listCachedCaseFiles(office), await listCachedCaseFiles(home)]).toMatchObject([
    [],
    [{ name: "证据.PDF" }]
  ])
  const manifest = "document/case-files/home/manifest.json"
  await fetchFile({ environmentId: home, cwd: "/divorce" })
  const written = (await files.readText(manifest))!
  await files.write(manifest, written.replace(/[\da-f]{16}-[\da-f]{16}/, "../elsewhere"))
  expect(await listCachedCaseFiles(home, () => true)).toMatchObject([{ cwd: "/divorce" }])
  await files.write(manifest, '{"schemaVersion":2,"entries":[]}')
  expect(await listCachedCaseFiles(home)).toEqual([])
  await fetchFile({ environmentId: home })
  expect(await listCachedCaseFiles(home)).toHaveLength(1)
})
