import { File, Paths } from "expo-file-system"
import { newFileAt } from "../storage/files/fileAt"
import type { PickedFile } from "./filePicking"

/** Pictures from the clipboard, by the addresses that their field gave. */
export interface PastedPictures {
  readonly read: (uri: string) => Promise<PickedFile>
  /** Deletes the copy that the field has made. To be called with each address, whether its picture was taken or not. */
  readonly forget: (uri: string) => void
}

export const pastedPictures: PastedPictures = {
  read: async (uri) => {
    const pasted = new File(uri)
    return {
      name: `图片${pasted.extension}`,
      mimeType: "",
      sizeBytes: pasted.size,
      copyTo: async (path) => {
        const copy = newFileAt(path)
        await pasted.copy(copy)
        return copy.size
      }
    }
  },
  forget: (uri) => {
    const pasted = new File(uri)
    // The field has made a copy. Anything else is not ours to delete.
    if (uri.startsWith(Paths.cache.uri) && pasted.exists) pasted.delete()
  }
}
