import { moveAsync } from "expo-file-system/legacy"
import type { ImageManipulatorContext } from "expo-image-manipulator"
import { newFileAt } from "../storage/files/fileAt"
import type { FilePath } from "../storage/files/filePath"

/** Puts a picture that the system has read, and cut or turned, into a file of its own. The quality is from 0 to 1. */
export const writeJpeg = async (
  picture: ImageManipulatorContext,
  place: FilePath,
  quality: number
): Promise<void> => {
  const { SaveFormat } = await import("expo-image-manipulator")
  const drawn = await picture.renderAsync()
  const { uri } = await drawn.saveAsync({ format: SaveFormat.JPEG, compress: quality })
  drawn.release()
  await moveAsync({ from: uri, to: newFileAt(place).uri })
}
