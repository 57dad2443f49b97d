import { logFailure } from "@quarnix/shared/logFailure"
import { File } from "expo-file-system"
import { moveAsync } from "expo-file-system/legacy"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { LONGEST_SIDE } from "./longestSide"

/**
 * Phones save photographs in forms that few others read. This puts a JPEG in the place of such a file, and answers with
 * its size; null for a picture that this system cannot read itself.
 */
export type TurnIntoJpeg = (path: FilePath) => Promise<number | null>

export const turnIntoJpeg: TurnIntoJpeg = async (path) => {
  const { ImageManipulator, SaveFormat } = await import("expo-image-manipulator")
  const place = await files.uri(path)
  const picture = ImageManipulator.manipulate(place, { maxWidth: LONGEST_SIDE, maxHeight: LONGEST_SIDE })
  try {
    const drawn = await picture.renderAsync()
    const { uri } = await drawn.saveAsync({ format: SaveFormat.JPEG, compress: 0.9 })
    drawn.release()
    await moveAsync({ from: uri, to: place })
    return new File(place).size
  } catch (error) {
    const reason = error instanceof Error ? error.name : typeof error
    logFailure("[attachments] A photograph stays in the form in which the phone saved it", reason)
    return null
  } finally {
    picture.release()
  }
}
