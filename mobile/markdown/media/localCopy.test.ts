import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { BringFile, ComputerFile } from "./computerFile"

vi.doMock("../../platform/storage/files/files", () => ({ files }))

const attachment: ComputerFile = {
  environmentId: EnvironmentId.make("office"),
  resource: { _tag: "attachment", attachmentId: "a/1" }
}

const picture: ComputerFile = {
  ...attachment,
  resource: { _tag: "media-file", threadId: ThreadId.make("t"), path: "图.png" }
}

/** The file on the computer, with its version. Null stands for a computer that does not tell versions. */
let content = "扫描件"
let version: string | null = "1"
const bring = vi.fn<BringFile>(async (path) => {
  await files.write(path, content)
  return "image/png"
})
const road = { bring, version: async () => version }

/** Loads the module anew, as when the app starts. */
const start = async () => {
  vi.resetModules()
  return import("./localCopy")
}

afterEach(() => void vi.useRealTimers())
beforeEach(async () => {
  await files.remove("cache/shown-files")
  bring.mockClear()
  content = "扫描件"
  version = "1"
})

it("is brought once for all who show it, and again when it did not come", async () => {
  const { localCopy } = await start()
  bring.mockRejectedValueOnce(new Error("no connection"))
  await expect(Promise.all([localCopy(attachment, road), localCopy(attachment, road)])).rejects.toThrow()
  const [one, other] = await Promise.all([localCopy(attachment, road), localCopy(attachment, road)])
  expect(one).toBe(other)
  expect(await files.readText(one)).toBe("扫描件")
  expect(bring).toHaveBeenCalledTimes(2)
})

it.each([
  ["that has not changed", "1", "扫描件", 1],
  ["that has changed", "2", "改过的图", 2],
  ["of which nobody knows", null, "改过的图", 2]
])(
  "after half an hour or a new start, a picture %s is the one on the computer",
  async (_, next, text, brought) => {
    const { localCopy } = await start()
    const before = await localCopy(picture, road)
    content = text
    version = next
    expect(await localCopy(picture, road)).toBe(before)

    const again = await start()
    const path = await again.localCopy(picture, road)
    expect([await files.readText(path), path === before]).toEqual([text, brought === 1])
    expect(bring).toHaveBeenCalledTimes(brought)
    vi.useFakeTimers({ now: Date.now() + 3_600_000, toFake: ["Date"] })
    content = "又改了"
    version = "3"
    expect(await files.readText(await again.localCopy(picture, road))).toBe("又改了")
    expect(await files.readText((await again.lastCopy(picture))!)).toBe("又改了")
  }
)

it("is the one from before if that is back on its computer", async () => {
  for (const each of ["1", "2", "1"]) {
    vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ["Date"] })
    version = each
    content = `第 ${each} 版`
    const { lastCopy, localCopy } = await start()
    await localCopy(picture, road)
    expect(await files.readText((await lastCopy(picture))!)).toBe(content)
  }
  await (await start()).sweepLocalCopies()
  const [folder] = await files.list("cache/shown-files/office")
  expect(await files.list(`cache/shown-files/office/${folder!.name}`)).toHaveLength(1)
})

it("is there while the computer is away, also after a start", async () => {
  const path = await (await start()).localCopy(picture, road)
  const { lastCopy } = await start()
  expect(await lastCopy(picture)).toBe(path)
  expect(await lastCopy({ ...picture, mentionedIn: "reply-2" })).toBeNull()
})

it("is brought anew for a later reply only if the agent has drawn it again", async () => {
  const { localCopy } = await start()
  const shownIn = async (mentionedIn: string) =>
    files.readText(await localCopy({ ...picture, mentionedIn }, road))
  expect(await Promise.all(["reply-1", "reply-2"].map(shownIn))).toEqual([content, content])
  expect(bring).toHaveBeenCalledOnce()
  content = "改过的图"
  version = "2"
  expect(await Promise.all(["reply-1", "reply-3"].map(shownIn))).toEqual(["扫描件", "改过的图"])
})

it("goes with its computer, also while it is on its way", async () => {
  const { forgetLocalCopies, localCopy } = await start()
  const home = { ...attachment, environmentId: EnvironmentId.make("home") }
  const kept = await localCopy(home, road)
  const coming = localCopy(attachment, road)
  await vi.waitFor(() => expect(bring).toHaveBeenCalledTimes(2))
  await forgetLocalCopies(attachment.environmentId)
  expect(await files.readText(await coming)).toBeNull()
  expect(await files.readText(kept)).toBe("扫描件")
  // If the computer is paired again, the file can be opened again.
  expect(await files.readText(await localCopy(attachment, road))).toBe("扫描件")
})

it("is there also weeks after it came", async () => {
  const path = await (await start()).localCopy(picture, road)
  vi.useFakeTimers({ now: Date.now() + 30 * 86_400_000, toFake: ["Date"] })
  const { lastCopy, sweepLocalCopies } = await start()
  await sweepLocalCopies()
  expect(await lastCopy(picture)).toBe(path)
})

it("makes room for those that came later", async () => {
  const { localCopy } = await start()
  const paths: Array<FilePath> = []
  for (const minute of [0, 1, 2]) {
    vi.useFakeTimers({ now: 60_000 * minute + Date.now(), toFake: ["Date"] })
    paths.push(await localCopy({ ...picture, mentionedIn: `reply-${minute}` }, road))
  }
  const bytes = (await files.info(paths[0]!))!.size
  await (await start()).sweepLocalCopies(2 * bytes)
  expect(await Promise.all(paths.map((path) => files.readText(path)))).toEqual([null, content, content])
})

it("lets the lawyer work while it looks through all that came in years", async () => {
  for (let place = 0; place < 50; place++) await files.write(`cache/shown-files/office/${place}/1`, "图")
  const { sweepLocalCopies } = await start()
  const { list } = files
  // A phone's system answers at once, and nothing else runs meanwhile.
  const listing = vi.spyOn(files, "list").mockImplementation((folder) => {
    const until = performance.now() + 1
    while (performance.now() < until);
    return list(folder)
  })
  let turns = 0
  const other = setInterval(() => turns++)
  await sweepLocalCopies()
  clearInterval(other)
  listing.mockRestore()
  expect(turns).toBeGreaterThan(2)
})
