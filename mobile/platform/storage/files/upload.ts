import { fileAt } from "./fileAt"
import type { FilePath } from "./filePath"
import { post } from "./post"

interface UploadOptions {
  readonly mimeType: string
  readonly signal: AbortSignal
  /** Called with the part that has been sent, from 0 to 1. */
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

/** A form with a file, which the system reads while it sends the form. It takes no file without a type. */
const formWith = (field: string, path: FilePath, type: string): FormData => {
  const { name, uri } = fileAt(path)
  const form = new FormData()
  form.append(field, { name, type, uri } as unknown as Blob)
  return form
}

export const upload: Upload = async (url, path, { field, headers, mimeType, onProgress, signal }) => {
  // The library's own upload fails if no answer comes within a minute. Reading a long scan takes longer.
  if (field !== undefined)
    return post(url, formWith(field, path, mimeType), { headers: { ...headers }, signal, onProgress })
  const { body, status } = await fileAt(path).upload(url, {
    httpMethod: "POST",
    headers: { ...headers, "Content-Type": mimeType },
    signal,
    onProgress: ({ bytesSent, totalBytes }) => {
      if (totalBytes > 0) onProgress?.(bytesSent / totalBytes)
    }
  })
  return { status, body }
}
