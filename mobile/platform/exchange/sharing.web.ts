import { fileNames } from "../storage/files/filePath"
import { readBlob } from "../storage/files/files.web"
import { safeFileName } from "../storage/files/safeFileName"
import type { SharedFile, Sharing } from "./sharing"

/** The browser reads a download after the click, not during it. */
const DOWNLOAD_GRACE_MS = 60_000

export const download = (blob: Blob, name: string) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_GRACE_MS)
}

const blobOf = async ({ mimeType, path }: SharedFile): Promise<Blob> => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no file to share")
  // A slice of the whole file, which unlike a new blob takes no memory.
  return file.slice(0, file.size, mimeType)
}

const shareFile: Sharing["shareFile"] = async (file, signal) => {
  const blob = await blobOf(file)
  if (!signal.aborted) download(blob, fileNames(file.path).at(-1) ?? "")
}

/** Opened from this origin, a page could act as this app. So the browser only opens documents that run no scripts. */
const isHarmless = (mimeType: string) => mimeType === "application/pdf"

export const sharing: Sharing = {
  canShareFiles: async () => true,
  shareFile,
  openFile: async (file, signal) => {
    const blob = await blobOf(file)
    if (signal.aborted) return
    const url = isHarmless(file.mimeType) ? URL.createObjectURL(blob) : null
    // Browsers only open windows right after a press.
    if (url === null || window.open(url) === null) await shareFile(file, signal)
    if (url !== null) setTimeout(() => URL.revokeObjectURL(url), DOWNLOAD_GRACE_MS)
  },
  shareText: async (text, title, signal) => {
    if (signal.aborted) return
    const save = () =>
      download(new Blob([text], { type: "text/plain" }), safeFileName(`${title ?? "梧岚"}.txt`))
    if (!("share" in navigator)) return save()
    try {
      // The title would go along, for example as the subject of a mail: it says what the lawyer has asked.
      await navigator.share({ text })
    } catch (error) {
      if (!(error instanceof DOMException)) throw error
      // Browsers only share right after a press, and a long conversation takes a while to come.
      if (error.name === "NotAllowedError") save()
      else if (error.name !== "AbortError") throw error
    }
  }
}
