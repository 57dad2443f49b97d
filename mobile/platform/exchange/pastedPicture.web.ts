import { writeBlob } from "../storage/files/files.web"
import type { PastedPicture } from "./pastedPicture"

export const pastedPicture: PastedPicture = async (uri) => {
  const picture = await (await fetch(uri)).blob()
  URL.revokeObjectURL(uri)
  return {
    name: `图片.${picture.type.replace("image/", "")}`,
    mimeType: picture.type,
    sizeBytes: picture.size,
    copyTo: async (path) => {
      await writeBlob(path, picture)
      return picture.size
    }
  }
}
