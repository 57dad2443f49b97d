import { beforeEach, expect, it, vi } from "vitest"
import { sharing } from "../../platform/exchange/sharing"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { shareMediaFile } from "./shareMediaFile"

const FOLDER = "cache/orvel-attachment-downloads"
const shareFile = vi.spyOn(sharing, "shareFile")

const PICTURE = {
  bring: async (path: FilePath) => {
    await files.write(path, new Uint8Array([0, 1, 2]))
    return "image/png; q=1"
  },
  name: "证据/借条?.png",
  mimeType: "image/*"
}

beforeEach(async () => {
  vi.clearAllMocks()
  await files.remove(FOLDER)
})

it("shares a copy under its own name, and forgets those of yesterday", async () => {
  await files.write(`${FOLDER}/1000-old/a.png`, "")
  await shareMediaFile({ ...PICTURE, signal: new AbortController().signal })
  const [shared] = shareFile.mock.calls[0]!
  expect(shared).toMatchObject({ mimeType: "image/png", title: "证据/借条?.png" })
  expect(shared.path.split("/").at(-1)).toBe("借条.png")
  expect(await files.readBytes(shared.path)).toEqual(new Uint8Array([0, 1, 2]))
  expect(await files.list(FOLDER)).toHaveLength(1)
})

it("is still a picture for other apps if nobody can tell of what kind", async () => {
  const bring = (path: FilePath) => PICTURE.bring(path).then(() => "")
  await shareMediaFile({ ...PICTURE, bring, signal: new AbortController().signal })
  expect(shareFile.mock.calls[0]![0].mimeType).toBe("image/*")
})

it.each([
  ["此设备无法保存或分享文件。", () => vi.spyOn(sharing, "canShareFiles").mockResolvedValueOnce(false)],
  ["无法打开分享面板，请重试。", () => shareFile.mockRejectedValueOnce(new Error("no activity"))]
])("says %s and leaves nothing behind", async (message, fail) => {
  fail()
  await expect(shareMediaFile({ ...PICTURE, signal: new AbortController().signal })).rejects.toThrow(message)
  expect(await files.list(FOLDER)).toEqual([])
})

it("says nothing once nobody waits for it", async () => {
  const leaving = new AbortController()
  const arriving = Promise.withResolvers<void>()
  const bring = (path: FilePath) => arriving.promise.then(() => PICTURE.bring(path))
  const shared = shareMediaFile({ ...PICTURE, bring, signal: leaving.signal })
  leaving.abort()
  arriving.resolve()
  await shared
  expect(shareFile).not.toHaveBeenCalled()
  expect(await files.list(FOLDER)).toEqual([])
})
