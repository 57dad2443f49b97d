import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import type { BringFile, ComputerFile } from "./computerFile"

vi.doMock("../../platform/storage/files/files", () => ({ files }))

const attachment: ComputerFile = {
  environmentId: EnvironmentId.make("office"),
  resource: { _tag: "attachment", attachmentId: "a/1" }
}

const bring = vi.fn<BringFile>(async (path) => {
  await files.write(path, "扫描件")
  return "image/png"
})

/** As the app is after a start. */
const start = async () => {
  vi.resetModules()
  return import("./localCopy")
}

beforeEach(async () => {
  await files.remove("cache/shown-files")
  bring.mockClear()
})

it("is brought once for all who show it, and again when it did not come", async () => {
  const { localCopy } = await start()
  bring.mockRejectedValueOnce(new Error("no connection"))
  await expect(Promise.all([localCopy(attachment, bring), localCopy(attachment, bring)])).rejects.toThrow()
  const [one, other] = await Promise.all([localCopy(attachment, bring), localCopy(attachment, bring)])
  expect(one).toBe(other)
  expect(await files.readText(one)).toBe("扫描件")
  expect(bring).toHaveBeenCalledTimes(2)
})

it("stays until the next start, unless it may have changed on the computer", async () => {
  const page = {
    ...attachment,
    resource: { _tag: "media-file", threadId: "t", path: "a.png" }
  } as ComputerFile
  for (let starts = 0; starts < 2; starts++) {
    const { localCopy } = await start()
    await localCopy(attachment, bring)
    await localCopy(page, bring)
  }
  expect(bring).toHaveBeenCalledTimes(3)
})

it("is brought anew for a later reply: the agent may have drawn it again", async () => {
  const { localCopy } = await start()
  const chart = {
    ...attachment,
    resource: { _tag: "media-file", threadId: "t", path: "图.png" }
  } as ComputerFile
  const first = await localCopy({ ...chart, mentionedIn: "reply-1" }, bring)
  expect(await localCopy({ ...chart, mentionedIn: "reply-1" }, bring)).toBe(first)
  bring.mockImplementationOnce(async (path) => {
    await files.write(path, "改过的图")
    return "image/png"
  })
  const next = await localCopy({ ...chart, mentionedIn: "reply-2" }, bring)
  expect([await files.readText(first), await files.readText(next)]).toEqual(["扫描件", "改过的图"])
})

it("goes with its computer, also while it is on its way", async () => {
  const { forgetLocalCopies, localCopy } = await start()
  const home = { ...attachment, environmentId: EnvironmentId.make("home") }
  const kept = await localCopy(home, bring)
  const coming = localCopy(attachment, bring)
  await vi.waitFor(() => expect(bring).toHaveBeenCalledTimes(2))
  await forgetLocalCopies(attachment.environmentId)
  expect(await files.readText(await coming)).toBeNull()
  expect(await files.readText(kept)).toBe("扫描件")
  // It can be looked at again where the computer is paired anew.
  expect(await files.readText(await localCopy(attachment, bring))).toBe("扫描件")
})

it("goes after a week in which nobody looked at it", async () => {
  const home = { ...attachment, environmentId: EnvironmentId.make("home") }
  const { localCopy } = await start()
  const paths = [await localCopy(attachment, bring), await localCopy(home, bring)]
  vi.useFakeTimers({ now: Date.now() + 8 * 86_400_000, toFake: ["Date"] })
  const next = await start()
  await next.localCopy(home, bring)
  await next.sweepLocalCopies()
  vi.useRealTimers()
  expect(await Promise.all(paths.map((path) => files.readText(path)))).toEqual([null, "扫描件"])
})
