import { useEffect, useState } from "react"
import { holdAttachmentFile, ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import { files } from "../../platform/storage/files"
import type { ImageMaterial } from "./imageMaterials"

/** Where a view finds the picture: on the phone, or in what the computer sent of it. */
export const useMaterialAddress = ({ attachment, prepared }: ImageMaterial): string | null => {
  const path = ownedAttachmentPath(attachment?.fileUri)
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    if (path === null) return
    let isHere = true
    const letGo = holdAttachmentFile(path)
    const made = files.uri(path)
    made.then((own) => isHere && setAddress(own)).catch(() => undefined)
    return () => {
      isHere = false
      made.then(files.releaseUri).catch(() => undefined)
      letGo()
    }
  }, [path])
  return path === null ? (prepared?.previewDataUrl ?? null) : address
}
