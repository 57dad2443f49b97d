import { fileNames } from "../storage/filePath"
import { readBlob } from "../storage/files.web"
import type { Sharing } from "./sharing"

/** The browser reads a download after the click, not during it. */
const DOWNLOAD_GRACE_MS = 60_000

export const download = (blob: Blob, name: string) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_GRACE_MS)
}

export const sharing: Sharing = {
  canShareFiles: async () => true,
  shareFile: async ({ path, mimeType }) => {
    const file = await readBlob(path)
    if (file === null) throw new Error("There is no file to share")
    // A part of a file that is all of it: unlike a new blob it takes no room in memory.
    download(file.slice(0, file.size, mimeType), fileNames(path).at(-1) ?? "")
  },
  shareText: async (text, title) => {
    if (!("share" in navigator))
      return download(new Blob([text], { type: "text/plain" }), `${title ?? "梧岚"}.txt`)
    try {
      await navigator.share({ text, ...(title !== undefined && { title }) })
    } catch (error) {
      if (!(error instanceof DOMException && error.name === "AbortError")) throw error
    }
  }
}
