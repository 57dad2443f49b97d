import { File, Paths } from "expo-file-system"
import { fileNames, type FilePath } from "./filePath"

export interface UploadOptions {
  readonly mimeType: string
  readonly signal: AbortSignal
  /** From 0 to 1. */
  readonly onProgress?: (fraction: number) => void
}

/** Sends a file as the body of one POST, and answers with the status. Rejects when no answer comes. */
export type Upload = (url: string, path: FilePath, options: UploadOptions) => Promise<number>

export const upload: Upload = async (url, path, { mimeType, onProgress, signal }) => {
  const [root, ...names] = fileNames(path)
  const { status } = await new File(Paths[root], ...names).upload(url, {
    httpMethod: "POST",
    headers: { "Content-Type": mimeType },
    signal,
    onProgress: ({ bytesSent, totalBytes }) => {
      if (totalBytes > 0) onProgress?.(bytesSent / totalBytes)
    }
  })
  return status
}
