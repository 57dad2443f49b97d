import { writeBlob } from "../storage/files/files.web"
import { jpegBlob } from "./jpegBlob.web"
import { LONGEST_SIDE } from "./longestSide"
import type { TurnIntoJpeg } from "./turnIntoJpeg"

export const turnIntoJpeg: TurnIntoJpeg = async (path) => {
  try {
    const jpeg = await jpegBlob(path, ({ height, width }) => LONGEST_SIDE / Math.max(height, width))
    await writeBlob(path, jpeg)
    return jpeg.size
  } catch {
    // Not every browser reads the formats in which phones save photographs.
    return null
  }
}
