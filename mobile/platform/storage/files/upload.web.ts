import { readBlob } from "./files.web"
import { post } from "./post"
import type { Upload } from "./upload"

const formWith = (field: string, file: File, mimeType: string): FormData => {
  const form = new FormData()
  form.append(field, new File([file], file.name, { type: mimeType }))
  return form
}

export const upload: Upload = async (url, path, { field, headers, mimeType, onProgress, signal }) => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no file to send")
  return field === undefined
    ? post(url, file, { headers: { ...headers, "content-type": mimeType }, signal, onProgress })
    : // The browser sets the type of a form itself, with the mark that separates the fields.
      post(url, formWith(field, file, mimeType), { headers: { ...headers }, signal, onProgress })
}
