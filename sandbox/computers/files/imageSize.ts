import type { AssetImageDimensions } from "@quarnix/contracts/workspace/assets"
import { closeSync, openSync, readSync } from "node:fs"

/** The size stands near the beginning, but a photograph may carry a preview of itself before it. */
const HEAD_BYTES = 256 * 1024

const jpegSize = (bytes: Buffer): AssetImageDimensions | undefined => {
  for (let at = 2; at + 9 < bytes.length; at += 2 + bytes.readUInt16BE(at + 2)) {
    const marker = bytes[at + 1] ?? 0
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (isFrame) return { height: bytes.readUInt16BE(at + 5), width: bytes.readUInt16BE(at + 7) }
  }
  return undefined
}

/** Of PNG, GIF and JPEG images. */
export const sizeOfImage = (bytes: Buffer): AssetImageDimensions | undefined => {
  if (bytes.length < 24) return undefined
  if (bytes.toString("latin1", 1, 4) === "PNG") {
    return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
  }
  if (bytes.toString("latin1", 0, 3) === "GIF") {
    return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) }
  }
  return bytes.readUInt16BE(0) === 0xff_d8 ? jpegSize(bytes) : undefined
}

export const imageSize = (file: string): AssetImageDimensions | undefined => {
  const open = openSync(file, "r")
  try {
    const head = Buffer.alloc(HEAD_BYTES)
    return sizeOfImage(head.subarray(0, readSync(open, head)))
  } finally {
    closeSync(open)
  }
}
