import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import { closeSync, fstatSync, openSync, readSync } from "node:fs"

/** A client gets no more than this at once, whatever it asks for. */
export const CHUNK_BYTES = 512 * 1024

/** Bytes of a file from `offset`. Its `version` changes with its contents. */
export const readFileChunk = (
  file: string,
  { offset, length }: { readonly offset: number; readonly length: number }
): Pick<VeskoraFileChunk, "data" | "totalBytes" | "version"> => {
  const open = openSync(file, "r")
  try {
    const { size, mtimeMs } = fstatSync(open)
    const bytes = Buffer.alloc(Math.max(Math.min(length, CHUNK_BYTES, size - offset), 0))
    const read = bytes.length === 0 ? 0 : readSync(open, bytes, 0, bytes.length, offset)
    return {
      data: bytes.subarray(0, read).toString("base64url"),
      totalBytes: size,
      version: `${size}-${Math.round(mtimeMs)}`
    }
  } finally {
    closeSync(open)
  }
}
