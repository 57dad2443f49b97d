import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { AssetResource } from "@quarnix/contracts/workspace/assets"
import { attachmentMethods } from "../../connection/assets/attachmentMethods"
import { computerMethod } from "../../connection/computerMethod"
import type { FilePath } from "../../platform/storage/files/filePath"
import { firstPieceBytes, writeChunkedFile } from "../../platform/storage/files/writeChunkedFile"

/** A file on a computer. */
export interface ComputerFile {
  readonly environmentId: EnvironmentId
  readonly resource: AssetResource
  /** Its place in the folder that the agent works in, if it lies there. */
  readonly inFolder?: { readonly cwd: string; readonly relativePath: string } | undefined
}

const readCaseFile = computerMethod(WS_METHODS.veskoraCaseFilesReadChunk)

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
        attachmentMethods.readChunk(environmentId, { attachmentId, offset, length })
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
export type BringFile = (path: FilePath, signal: AbortSignal) => Promise<string>

/** By the connection that the conversation has, whichever way it goes. Null where the computer serves the file by address only. */
export const bringerOf = (
  file: ComputerFile,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): BringFile | null => {
  const chunks = chunksOf(file, capabilities)
  if (chunks === null) return null
  return async (target, signal) => {
    const first = await chunks.readChunk(0, firstPieceBytes(chunks.chunkBytes))
    await writeChunkedFile({
      ...chunks,
      target,
      first,
      signal,
      changedMessage: "文件在读取过程中发生变化，请重试。",
      invalidChunkMessage: "电脑端返回了无效的文件分块。"
    })
    return first.mimeType
  }
}
