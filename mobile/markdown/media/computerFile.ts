import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { VeskoraCaseFileError } from "@quarnix/contracts/product/caseFiles"
import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { AssetResource } from "@quarnix/contracts/workspace/assets"
import * as Base64Url from "effect/encoding/Base64Url"
import * as Result from "effect/Result"
import { attachmentEnvironment } from "../../connection/assets/attachmentEnvironment"
import { computerMethod } from "../../connection/computerMethod"
import { readPiece } from "../../connection/computers/acrossBreaks"
import { download } from "../../platform/storage/files/download"
import type { FilePath } from "../../platform/storage/files/filePath"
import { firstPieceBytes, writeChunkedFile } from "../../platform/storage/files/writeChunkedFile"

/** A file on a computer. */
export interface ComputerFile {
  readonly environmentId: EnvironmentId
  readonly resource: AssetResource
  /** The reply that names the file. When a later reply names it, the agent may have written it anew. */
  readonly mentionedIn?: string | undefined
  /** The file's place in the folder that the agent works in, if it lies there. */
  readonly inFolder?: PlaceInFolder | undefined
  /** Where a file of the same name would lie that may be meant instead. See `isMeant`. */
  readonly namesake?: PlaceInFolder | undefined
}

interface PlaceInFolder {
  readonly cwd: string
  readonly relativePath: string
}

const readCaseFile = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk)

/** Like `readCaseFile`, but gives up sooner, as somebody has pressed something and waits. */
export const readAtPress = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk, "8 seconds")

/** Files that were found to have no namesake. What the phone has of them also opens while their computer sleeps. */
const meant = new Set<string>()

/** Whether a text means this file for certain, as it has no namesake. Rejects if the computer does not say. */
export const isMeant = async (
  { environmentId, namesake, resource }: ComputerFile,
  read = readCaseFile
): Promise<boolean> => {
  if (namesake === undefined) return true
  const file = JSON.stringify([environmentId, resource, namesake])
  if (meant.has(file)) return true
  try {
    await read(environmentId, { ...namesake, offset: 0, length: 1 })
    return false
  } catch (error) {
    if (!(error instanceof VeskoraCaseFileError) || error.reason !== "not_found") throw error
    meant.add(file)
    return true
  }
}

type ReadChunk = (offset: number, length: number) => Promise<VeskoraFileChunk>

const chunksOf = (
  { environmentId, inFolder, resource }: ComputerFile,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): { readonly chunkBytes: number; readonly readChunk: ReadChunk } | null => {
  const { veskoraAttachmentTransfer: attachments, veskoraCaseFileTransfer: caseFiles } = capabilities ?? {}
  if (resource._tag === "attachment" && attachments !== undefined) {
    const { attachmentId } = resource
    return {
      chunkBytes: attachments.chunkBytes,
      readChunk: (offset, length) =>
        attachmentEnvironment.readChunk(environmentId, { attachmentId, offset, length })
    }
  }
  if (inFolder !== undefined && caseFiles !== undefined) {
    return {
      chunkBytes: caseFiles.chunkBytes,
      readChunk: (offset, length) => readCaseFile(environmentId, { ...inFolder, offset, length })
    }
  }
  return null
}

/** Writes a file into this phone and tells of what kind it is. */
export type BringFile = (
  path: FilePath,
  signal: AbortSignal,
  onProgress?: (received: number, total: number) => void
) => Promise<string>

export const bringFrom =
  (address: () => Promise<string | null>): BringFile =>
  async (path, signal) => {
    const url = await address()
    if (url === null) throw new Error("文件无法加载，请重新连接后重试。")
    if (!signal.aborted) await download(url, path, signal)
    return ""
  }

/** Brings a file over the conversation's own connection. Null where the computer serves it by address only. */
export const bringerOf = (
  file: ComputerFile,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): BringFile | null => {
  const chunks = chunksOf(file, capabilities)
  if (chunks === null) return null
  const { environmentId } = file
  return async (target, signal, onProgress) => {
    const first = await chunks.readChunk(0, firstPieceBytes(chunks.chunkBytes))
    await writeChunkedFile({
      chunkBytes: chunks.chunkBytes,
      readChunk: (offset, length) => readPiece(environmentId, offset, () => chunks.readChunk(offset, length)),
      target,
      first,
      signal,
      onProgress,
      changedMessage: "文件在读取过程中发生变化，请重试。",
      invalidChunkMessage: "电脑端返回了无效的文件分块。"
    })
    return first.mimeType
  }
}

/** The file's version, which changes with the file. Null if the computer does not tell it. */
export const versionOf = async (
  file: ComputerFile,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): Promise<string | null> => {
  // An attachment never changes.
  if (file.resource._tag === "attachment") return ""
  const first = chunksOf(file, capabilities)?.readChunk(0, 1)
  return (await first?.catch(() => null))?.version ?? null
}

/** Reads bytes from anywhere in the file: fewer where it ends. */
export type ReadBytes = (offset: number, length: number) => Promise<Uint8Array>

/** Reads a file piece by piece over the connection. Null if the computer serves the file by address only. */
export const readerOf = (
  file: ComputerFile,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): ReadBytes | null => {
  const chunks = chunksOf(file, capabilities)
  if (chunks === null) return null
  // The pieces are small, so that other requests, such as the answer to a question, never wait long behind one of them.
  const pieceBytes = firstPieceBytes(chunks.chunkBytes)
  return async (offset, length) => {
    const bytes = new Uint8Array(length)
    let read = 0
    while (read < length) {
      const { data } = await chunks.readChunk(offset + read, Math.min(pieceBytes, length - read))
      const next = Result.getOrThrow(Base64Url.decode(data))
      if (next.length === 0) break
      bytes.set(next, read)
      read += next.length
    }
    return bytes.subarray(0, read)
  }
}
