import { useEffect, useState } from "react"
import { PixelRatio } from "react-native"
import { retainComposerAttachmentFile, ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import { smallPicture } from "../../platform/media/smallPicture"
import { files } from "../../platform/storage/files/files"
import type { ImageMaterial } from "./imageMaterials"

/** Where a view of this width finds the picture: on the phone, or in what the computer sent of it. */
export const useMaterialAddress = ({ attachment, prepared }: ImageMaterial, width: number): string | null => {
  const path = ownedAttachmentPath(attachment?.fileUri)
  const pixels = PixelRatio.getPixelSizeForLayoutSize(Math.ceil(width))
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    if (path === null) return
    let isHere = true
    const letGo = retainComposerAttachmentFile(path)
    const made = smallPicture(path, pixels)
    made.then((own) => isHere && setAddress(own)).catch(() => undefined)
    return () => {
      isHere = false
      made.then(files.releaseUri).catch(() => undefined)
      letGo()
    }
  }, [path, pixels])
  return path === null ? (prepared?.previewDataUrl ?? null) : address
}
