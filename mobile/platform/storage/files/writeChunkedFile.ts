import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import * as Base64Url from "effect/encoding/Base64Url"
import * as Result from "effect/Result"
import type { FilePath } from "./filePath"
import { files } from "./files"

export const FILE_CHUNK_BYTES = 1_048_576

/** The size of a piece on a bad network. It should still come within seconds, to show that the file is on its way. */
const SMALL_PIECE_BYTES = 131_072
const SLOW_MS = 4_000
const QUICK_MS = 1_000

/** The size of the first request, while the speed of the network is unknown. */
export const firstPieceBytes = (chunkBytes = FILE_CHUNK_BYTES) => Math.min(chunkBytes, SMALL_PIECE_BYTES)

const nextPieceBytes = (pieceBytes: number, tookMs: number, chunkBytes: number): number => {
  if (tookMs < QUICK_MS) return Math.min(2 * pieceBytes, chunkBytes)
  return tookMs > SLOW_MS ? Math.max(Math.floor(pieceBytes / 2), firstPieceBytes(chunkBytes)) : pieceBytes
}

export type FileChunk = Pick<VeskoraFileChunk, "data" | "totalBytes" | "version">

/** The file has changed on its computer while it was read. The download is worth a second try. */
export class FileChangedError extends Error {
  override readonly name = "FileChangedError"
}

/** The user has cancelled the download, so there is nothing to report. */
export class DownloadCancelled extends Error {
  override readonly name = "AbortError"
}

interface ChunkedFile {
  readonly target: FilePath
  /** The chunk at offset 0, which tells what the file is. */
  readonly first: FileChunk
  /** The most bytes that are asked for at once. */
  readonly chunkBytes?: number | undefined
  readonly readChunk: (offset: number, length: number) => Promise<FileChunk>
  readonly onProgress?: ((written: number, total: number) => void) | undefined
  readonly signal?: AbortSignal | undefined
  readonly changedMessage: string
  readonly invalidChunkMessage: string
}

const throwIfCancelled = (signal: AbortSignal | undefined) => {
  if (signal?.aborted === true) throw new DownloadCancelled("文件下载已取消。")
}

/** Puts a file together from chunks. It appears at its place when it is whole, or not at all. */
export const writeChunkedFile = async (file: ChunkedFile): Promise<void> => {
  const { changedMessage, first, invalidChunkMessage, onProgress, readChunk, signal, target } = file
  const { chunkBytes = FILE_CHUNK_BYTES } = file
  const total = first.totalBytes
  let written = 0
  let isWhole = false
  let pieceBytes = firstPieceBytes(chunkBytes)
  const readNext = async () => {
    const since = Date.now()
    const chunk = await readChunk(written, pieceBytes)
    pieceBytes = nextPieceBytes(pieceBytes, Date.now() - since, chunkBytes)
    return chunk
  }
  const next = async () => {
    throwIfCancelled(signal)
    if (written > 0) onProgress?.(written, total)
    if (isWhole) return null
    const chunk = written === 0 ? first : await readNext()
    throwIfCancelled(signal)
    if (chunk.totalBytes !== total || chunk.version !== first.version)
      throw new FileChangedError(changedMessage)
    const bytes = Result.getOrNull(Base64Url.decode(chunk.data))
    const isExpected =
      bytes !== null &&
      bytes.length <= chunkBytes &&
      bytes.length > 0 === total > 0 &&
      written + bytes.length <= total
    if (!isExpected) throw new Error(invalidChunkMessage)
    written += bytes.length
    isWhole = written === total
    return bytes
  }
  // A film that finds no room would otherwise cost minutes of mobile data first.
  await files.writePieces(target, next, total)
}
