import { readBlob } from "./files.web"
import type { Upload } from "./upload"

/** `fetch` tells nobody how far it has got. */
export const upload: Upload = async (url, path, { mimeType, onProgress, signal }) => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no file to send")
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open("POST", url)
    request.setRequestHeader("content-type", mimeType)
    request.upload.addEventListener("progress", ({ loaded, total }) => {
      if (total > 0) onProgress?.(loaded / total)
    })
    request.addEventListener("load", () => resolve(request.status))
    request.addEventListener("error", () => reject(new Error("The upload broke off")))
    request.addEventListener("abort", () => reject(new Error("The upload was cancelled")))
    signal.addEventListener("abort", () => request.abort(), { once: true })
    request.send(file)
  })
}
