import { fileNames } from "../storage/filePath"
import { files } from "../storage/files"
import type { Sharing } from "./sharing"

/** The browser reads a download after the click, not during it. */
const DOWNLOAD_GRACE_MS = 60_000

const download = (blob: Blob, name: string) => {
  const link = document.createElement("a")
  link.href = URL.createObjectURL(blob)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), DOWNLOAD_GRACE_MS)
}

export const sharing: Sharing = {
  canShareFiles: async () => true,
  shareFile: async ({ path, mimeType }) => {
    const bytes = await files.readBytes(path)
    if (bytes === null) throw new Error("There is no file to share")
    download(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: mimeType }), fileNames(path).at(-1) ?? "")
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
