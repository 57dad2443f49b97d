import { logFailure } from "@quarnix/shared/logFailure"
import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { LONGEST_SIDE } from "./longestSide"
import { writeJpeg } from "./writeJpeg"

/**
 * Phones save photographs in forms that few others read. This puts a JPEG in the place of such a file, and answers with
 * its size; null for a picture that this system cannot read itself.
 */
export type TurnIntoJpeg = (path: FilePath) => Promise<number | null>

export const turnIntoJpeg: TurnIntoJpeg = async (path) => {
  const { ImageManipulator } = await import("expo-image-manipulator")
  const size = { maxWidth: LONGEST_SIDE, maxHeight: LONGEST_SIDE }
  const picture = ImageManipulator.manipulate(await files.uri(path), size)
  try {
    await writeJpeg(picture, path, 0.9)
    return (await files.info(path))?.size ?? null
  } catch (error) {
    const reason = error instanceof Error ? error.name : typeof error
    logFailure("[attachments] A photograph stays in the form in which the phone saved it", reason)
    return null
  } finally {
    picture.release()
  }
}
