import { files } from "./files.testing"
import type { Upload } from "./upload"

export const upload: Upload = async (url, path, { field, headers, mimeType, onProgress, signal }) => {
  const bytes = (await files.readBytes(path)) as Uint8Array<ArrayBuffer>
  const name = path.slice(path.lastIndexOf("/") + 1)
  const form = new FormData()
  if (field !== undefined) form.append(field, new File([bytes], name, { type: mimeType }))
  const response = await fetch(url, {
    method: "POST",
    headers: { ...headers, ...(field === undefined && { "content-type": mimeType }) },
    body: field === undefined ? bytes : form,
    signal
  })
  onProgress?.(1)
  return { status: response.status, body: await response.text() }
}
