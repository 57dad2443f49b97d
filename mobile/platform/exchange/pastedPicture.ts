import { File, Paths } from "expo-file-system"
import { fileNames } from "../storage/filePath"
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
      const [root, ...names] = fileNames(path)
      const copy = new File(Paths[root], ...names)
      copy.parentDirectory.create({ intermediates: true, idempotent: true })
      await pasted.move(copy)
      return copy.size
    }
  }
}
