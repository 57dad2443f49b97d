import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import type { FilePath } from "../../platform/storage/files/filePath"
import { OFFERED, sweepOffered } from "../../platform/storage/files/offeredFiles"
import { safeFileName } from "../../platform/storage/files/safeFileName"
import {
  FILE_CHUNK_BYTES,
  FileChangedError,
  firstPieceBytes,
  writeChunkedFile
} from "../../platform/storage/files/writeChunkedFile"
import { flattenVeskoraMarkdown } from "../blocks/flattenReply"
import type { ExportFormat } from "./exportFormats"
import { standardMarkdown } from "./standardMarkdown"

/** A computer that makes documents. Every call repeats the whole text. */
export interface DocumentExportClient {
  readonly exportChunk: (request: {
    readonly title: string
    readonly markdown: string
    readonly format: ExportFormat
    readonly offset: number
    readonly length: number
  }) => Promise<VeskoraFileChunk>
}

export interface ExportedDocument {
  readonly path: FilePath
  readonly name: string
  readonly mimeType: string
}

export interface DocumentExport {
  readonly client: DocumentExportClient
  readonly title: string
  readonly markdown: string
  readonly format: ExportFormat
  readonly chunkBytes?: number
  readonly onProgress?: ((written: number, total: number) => void) | undefined
  readonly signal?: AbortSignal | undefined
}

const fetchDocument = async (document: DocumentExport, attempt: number): Promise<ExportedDocument> => {
  const { chunkBytes = FILE_CHUNK_BYTES, client, format, markdown, onProgress, signal, title } = document
  const readChunk = (offset: number, length: number) =>
    client.exportChunk({ title, markdown, format, offset, length })
  const first = await readChunk(0, firstPieceBytes(chunkBytes))
  const name = safeFileName(first.name, `${title}.${format}`)
  const path: FilePath = `${OFFERED.replies}/${Date.now()}-${format}-${attempt}/${name}`
  await writeChunkedFile({
    target: path,
    first,
    chunkBytes,
    readChunk,
    onProgress,
    signal,
    changedMessage: "导出文件在下载过程中发生变化，请重试。",
    invalidChunkMessage: "电脑端返回了无效的文件分块。"
  })
  return { path, name, mimeType: first.mimeType }
}

/** Has a computer make a document of a text, and keeps it on the phone for a day to be shared. */
export const exportComputerDocument = async (document: DocumentExport): Promise<ExportedDocument> => {
  await sweepOffered().catch(() => undefined)
  return fetchDocument(document, 0).catch((error: unknown) => {
    if (error instanceof FileChangedError) return fetchDocument(document, 1)
    throw error
  })
}

/** The messages of a reply as text for a document; empty when there is nothing to export. */
export const prepareExportMarkdown = (
  messages: ReadonlyArray<string>,
  caseFolder: string | null = null
): string => standardMarkdown(messages.map(flattenVeskoraMarkdown), caseFolder).trimEnd()
