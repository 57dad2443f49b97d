import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import { beforeEach, expect, it, vi } from "vitest"
import type { WriteVideoThumbnail } from "../../../platform/media/videoThumbnail"
import { decoder } from "../../../platform/media/videoThumbnail.testing"
import { files } from "../../../platform/storage/files/files"
import type { ComputerFile, ReadBytes } from "../computerFile"
import { loadThumbnail } from "./loadThumbnail"
import { makeVideoThumbnail } from "./makeVideoThumbnail"

const writeVideoThumbnail = vi.fn<WriteVideoThumbnail>()
decoder.draw = writeVideoThumbnail

const load = (file: ComputerFile, read: ReadBytes | null, signal: AbortSignal) =>
  loadThumbnail(file, makeVideoThumbnail(file, read), async () => "1", signal)

const video = (attachmentId: string, computer = "office"): ComputerFile => ({
  environmentId: EnvironmentId.make(computer),
  resource: { _tag: "attachment", attachmentId }
})

const read = vi.fn<ReadBytes>(async () => new Uint8Array([1, 2, 3]))
const staying = new AbortController().signal

beforeEach(() => {
  vi.clearAllMocks()
  writeVideoThumbnail.mockImplementation(async (_, thumbnail) => files.write(thumbnail, "JPEG"))
})

it("is made for one video at a time, once, and not for those that were scrolled away", async () => {
  const atWork = Promise.withResolvers<void>()
  writeVideoThumbnail.mockImplementationOnce(async (_, thumbnail) => {
    await atWork.promise
    await files.write(thumbnail, "JPEG")
  })
  const leaving = new AbortController()
  const both = [video("a"), video("a")].map((each) => load(each, read, staying))
  const gone = load(video("b"), read, leaving.signal)
  await settled()
  leaving.abort()
  atWork.resolve()
  const [one, other] = await Promise.all(both)
  expect(await files.readText(one!)).toBe("JPEG")
  expect(other).toBe(one)
  expect(await gone).toBeNull()
  expect(writeVideoThumbnail).toHaveBeenCalledOnce()
  // The thumbnail is there while its computer is away, too.
  expect(await load(video("a"), null, staying)).toBe(one)
})

it("is asked for again when the computer did not answer, but not when the video could not be read", async () => {
  read.mockRejectedValueOnce(new Error("no connection"))
  expect(await load(video("c"), read, staying)).toBeNull()
  writeVideoThumbnail.mockRejectedValueOnce(new Error("no decoder"))
  expect(await load(video("c"), read, staying)).toBeNull()
  expect(await load(video("c"), read, staying)).toBeNull()
  expect(read).toHaveBeenCalledTimes(2)
  expect(await files.list("cache/video-beginning")).toEqual([])
})

it("of one computer come while another, which has fallen asleep, does not answer", async () => {
  void load(video("d", "home"), () => new Promise(() => undefined), staying)
  await settled()
  expect(await files.readText((await load(video("d"), read, staying))!)).toBe("JPEG")
})
