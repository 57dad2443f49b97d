import { expect, it } from "vitest"
import { videoBeginning } from "./videoBeginning"

/** A part of an MP4: its size, its type, and what is in it. */
const part = (type: string, contentBytes: number, { isLong = false } = {}) => {
  const bytes = new Uint8Array((isLong ? 16 : 8) + contentBytes).fill(7)
  const view = new DataView(bytes.buffer)
  view.setUint32(0, isLong ? 1 : bytes.length)
  bytes.set(new TextEncoder().encode(type), 4)
  if (isLong) view.setBigUint64(8, BigInt(bytes.length))
  return bytes
}

const INDEX = part("moov", 50_000)
const START = part("ftyp", 16)

/** The parts of a video, as a player finds them. */
const partsOf = (bytes: Uint8Array) => {
  const found: Array<readonly [string, number]> = []
  const view = new DataView(bytes.buffer, bytes.byteOffset)
  for (let at = 0; at < bytes.length; at += found.at(-1)![1]) {
    const size = view.getUint32(at)
    const type = new TextDecoder().decode(bytes.subarray(at + 4, at + 8))
    found.push([type, size === 1 ? Number(view.getBigUint64(at + 8)) : size])
  }
  return found
}

it.each([
  ["as a phone records it", [START, part("mdat", 9_000_000), INDEX]],
  ["with something in between", [START, part("mdat", 9_000_000), part("free", 100), INDEX]],
  ["of more than four gigabytes, by its sizes", [START, part("mdat", 9_000_000, { isLong: true }), INDEX]]
])("of a video %s, the index follows the first pictures", async (_, parts) => {
  const video = new Uint8Array(await new Blob(parts).arrayBuffer())
  let asked = 0
  const beginning = await videoBeginning(async (offset, length) => {
    asked += length
    return video.slice(offset, offset + length)
  })
  expect(partsOf(beginning)).toEqual([
    ["ftyp", START.length],
    ["mdat", 2_000_000 - START.length],
    ["moov", INDEX.length]
  ])
  // The index holds positions in the file, so the pictures must stay where they were.
  expect(Buffer.compare(beginning.subarray(100, 2_000_000), video.subarray(100, 2_000_000))).toBe(0)
  expect(asked).toBeLessThan(2_100_000)
})

it.each([
  ["whose index comes first", [START, INDEX, part("mdat", 9_000_000)], 2_000_000],
  ["with a long index first", [START, part("moov", 2_500_000), part("mdat", 9_000_000)], 4_500_032],
  ["that is short", [START, part("mdat", 900), INDEX], START.length + 908 + INDEX.length],
  ["of another kind", [new Uint8Array(3_000_000).fill(0x1a)], 2_000_000],
  ["that was cut off", [START, part("mdat", 9_000_000)], 2_000_000]
])("a video %s begins as it does", async (_, parts, bytes) => {
  const video = new Uint8Array(await new Blob(parts).arrayBuffer())
  const beginning = await videoBeginning(async (offset, length) => video.slice(offset, offset + length))
  expect(beginning.length).toBe(bytes)
  expect(Buffer.compare(beginning, video.subarray(0, bytes))).toBe(0)
})
