import { writeBlob } from "../storage/files/files.web"
import type { PastedPictures } from "./pastedPictures"

export const pastedPictures: PastedPictures = {
  read: async (uri) => {
    const picture = await (await fetch(uri)).blob()
    return {
      name: `图片.${picture.type.replace("image/", "")}`,
      mimeType: picture.type,
      sizeBytes: picture.size,
      copyTo: async (path) => {
        await writeBlob(path, picture)
        return picture.size
      }
    }
  },
  forget: (uri) => URL.revokeObjectURL(uri)
}
