import { crc32, deflateSync } from "node:zlib"
import type { ChosenFile } from "./anyPhone.ts"

const WHITE_POINT =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8/5+hHgAHggJ/PchI7wAAAABJRU5ErkJggg=="

/** A picture of this name, with a single white point in it. */
export const photographOf = (name: string): ChosenFile => ({
  name: `${name}.png`,
  mimeType: "image/png",
  buffer: Buffer.from(WHITE_POINT, "base64")
})

const pngPart = (type: string, content: Buffer): Buffer => {
  const named = Buffer.concat([Buffer.from(type), content])
  const ends = Buffer.alloc(8)
  ends.writeUInt32BE(content.length)
  ends.writeUInt32BE(crc32(named), 4)
  return Buffer.concat([ends.subarray(0, 4), named, ends.subarray(4)])
}

/** A white picture that is as long as a whole chat of some ninety messages. */
export const longScreenshotOf = (name: string): ChosenFile => {
  const [width, height] = [1080, 20_000]
  const head = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0])
  head.writeUInt32BE(width)
  head.writeUInt32BE(height, 4)
  const line = Buffer.alloc(1 + width / 8, 0xff).fill(0, 0, 1)
  const lines = deflateSync(Buffer.concat(Array.from({ length: height }, () => line)))
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  const parts = [pngPart("IHDR", head), pngPart("IDAT", lines), pngPart("IEND", Buffer.alloc(0))]
  return { name: `${name}.png`, mimeType: "image/png", buffer: Buffer.concat([signature, ...parts]) }
}
