import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { afterEach, expect, it, vi } from "vitest"
import { files } from "./files"
import { firstPieceBytes, writeChunkedFile } from "./writeChunkedFile"

afterEach(() => vi.useRealTimers())

const KB = 1024

it.each([
  ["a quick network", 1000 * KB, 1000, [128, 128, 256, 512, 1000, 1000, 104]],
  ["one that becomes bad", 30 * KB, 1000, [128, 128, 256, 128, 128, 104]]
])("a file comes in pieces that take seconds at most: %s", async (_, laterSpeed, chunkKb, expected) => {
  vi.useFakeTimers({ toFake: ["Date"] })
  const total = expected.reduce((sum, kb) => sum + kb) * KB
  const chunkBytes = chunkKb * KB
  const lengths: Array<number> = []
  const readChunk = async (offset: number, length: number) => {
    const bytes = new Uint8Array(Math.min(length, total - offset))
    lengths.push(bytes.length / KB)
    const speed = lengths.length > 2 ? laterSpeed : 1000 * KB
    vi.setSystemTime(Date.now() + (1000 * bytes.length) / speed)
    return { data: bytesToBase64Url(bytes), totalBytes: total, version: "1" }
  }
  await writeChunkedFile({
    target: "cache/scan.pdf",
    first: await readChunk(0, firstPieceBytes(chunkBytes)),
    chunkBytes,
    readChunk,
    changedMessage: "",
    invalidChunkMessage: ""
  })
  expect(lengths).toEqual(expected)
  expect((await files.info("cache/scan.pdf"))?.size).toBe(total)
})
