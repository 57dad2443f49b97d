import { files } from "./files.testing"
import type { Upload } from "./upload"

export const upload: Upload = async (url, path, { field, headers, mimeType, onProgress, signal }) => {
  const bytes = (await files.readBytes(path)) as Uint8Array<ArrayBuffer>
  const form = new FormData()
  if (field !== undefined) {
    form.append(field, new File([bytes], path.slice(path.lastIndexOf("/") + 1), { type: mimeType }))
  }
  // The form is written out beforehand: Node stumbles over one that is cancelled while it is sent.
  const whole = new Response(field === undefined ? bytes : form)
  const response = await fetch(url, {
    method: "POST",
    headers: { ...headers, "content-type": whole.headers.get("content-type") ?? mimeType },
    body: await whole.arrayBuffer(),
    signal
  })
  onProgress?.(1)
  return { status: response.status, body: await response.text() }
}
