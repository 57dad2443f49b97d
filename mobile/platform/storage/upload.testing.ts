import { files } from "./files.testing"
import type { Upload } from "./upload"

export const upload: Upload = async (url, path, { mimeType, onProgress, signal }) => {
  const body = await files.readBytes(path)
  const response = await fetch(url, {
    method: "POST",
    headers: { "content-type": mimeType },
    body: body as Uint8Array<ArrayBuffer>,
    signal
  })
  onProgress?.(1)
  return response.status
}
