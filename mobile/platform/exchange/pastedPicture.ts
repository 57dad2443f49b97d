import { File } from "expo-file-system"
import { newFileAt } from "../storage/files/fileAt"
import type { PickedFile } from "./filePicking"

/** A picture from the clipboard, which the field has put into a file of its own. It goes once it has been copied. */
export type PastedPicture = (uri: string) => Promise<PickedFile>

export const pastedPicture: PastedPicture = async (uri) => {
  const pasted = new File(uri)
  return {
    name: pasted.name,
    mimeType: "",
    sizeBytes: pasted.size,
    copyTo: async (path) => {
      const copy = newFileAt(path)
      await pasted.move(copy)
      return copy.size
    }
  }
}
