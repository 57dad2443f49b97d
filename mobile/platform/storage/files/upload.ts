import { UploadType } from "expo-file-system"
import { fileAt } from "./fileAt"
import type { FilePath } from "./filePath"

interface UploadOptions {
  readonly mimeType: string
  readonly signal: AbortSignal
  /** From 0 to 1. */
  readonly onProgress?: (fraction: number) => void
  /** Sends the file as this field of a form, where it would else be the whole body. */
  readonly field?: string
  readonly headers?: Readonly<Record<string, string>>
}

interface UploadAnswer {
  readonly status: number
  readonly body: string
}

/** Sends a file with one POST. Rejects when no answer comes. */
export type Upload = (url: string, path: FilePath, options: UploadOptions) => Promise<UploadAnswer>

export const upload: Upload = async (url, path, { field, headers, mimeType, onProgress, signal }) => {
  const { body, status } = await fileAt(path).upload(url, {
    httpMethod: "POST",
    signal,
    onProgress: ({ bytesSent, totalBytes }) => {
      if (totalBytes > 0) onProgress?.(bytesSent / totalBytes)
    },
    ...(field === undefined
      ? { headers: { ...headers, "Content-Type": mimeType } }
      : { headers: { ...headers }, uploadType: UploadType.MULTIPART, fieldName: field, mimeType })
  })
  return { status, body }
}
