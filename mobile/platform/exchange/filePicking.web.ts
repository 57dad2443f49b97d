import { writeBlob } from "../storage/files/files.web"
import type { FilePicking, PickedFile } from "./filePicking"

export type { FilePicking, MediaWanted, PickedFile } from "./filePicking"

const picked = (file: File): PickedFile => ({
  name: file.name,
  mimeType: file.type,
  sizeBytes: file.size,
  copyTo: async (path) => {
    await writeBlob(path, file)
    return file.size
  }
})

/** The browser opens its dialog only right after a press, so nothing may be waited for before this. */
const choose = (wanted: {
  readonly accept?: string
  readonly multiple: boolean
  readonly capture?: "environment"
}): Promise<ReadonlyArray<PickedFile>> =>
  new Promise((resolve) => {
    const input = document.createElement("input")
    input.type = "file"
    input.multiple = wanted.multiple
    input.accept = wanted.accept ?? ""
    if (wanted.capture !== undefined) input.capture = wanted.capture
    input.addEventListener("change", () => resolve(Array.from(input.files ?? [], picked)), { once: true })
    input.addEventListener("cancel", () => resolve([]), { once: true })
    input.click()
  })

export const filePicking: FilePicking = {
  pickFiles: () => choose({ multiple: true }),
  pickMedia: ({ most, source, videos }) =>
    choose({
      accept: videos ? "image/*,video/*" : "image/*",
      multiple: most > 1 && source === "library",
      ...(source === "camera" && { capture: "environment" })
    }),
  lostPhotograph: async () => null
}
