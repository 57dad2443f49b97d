import { readBlob } from "./files.web"
import type { Upload } from "./upload"

const formWith = (field: string, file: File, mimeType: string): FormData => {
  const form = new FormData()
  form.append(field, new File([file], file.name, { type: mimeType }))
  return form
}

/** With XMLHttpRequest, because `fetch` does not tell the progress of an upload. */
export const upload: Upload = async (url, path, { field, headers = {}, mimeType, onProgress, signal }) => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no file to send")
  if (signal.aborted) throw new Error("The upload was cancelled")
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open("POST", url)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    // For a form, the browser sets this header itself, with the mark that separates the fields.
    if (field === undefined) request.setRequestHeader("content-type", mimeType)
    request.upload.addEventListener("progress", ({ loaded, total }) => {
      if (total > 0) onProgress?.(loaded / total)
    })
    request.addEventListener("load", () => resolve({ status: request.status, body: request.responseText }))
    request.addEventListener("error", () => reject(new Error("The upload broke off")))
    request.addEventListener("abort", () => reject(new Error("The upload was cancelled")))
    signal.addEventListener("abort", () => request.abort(), { once: true })
    request.send(field === undefined ? file : formWith(field, file, mimeType))
  })
}
