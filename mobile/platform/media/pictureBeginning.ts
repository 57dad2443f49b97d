import type { FilePath } from "../storage/files/filePath"
import { writeJpeg } from "./writeJpeg"

/** The greatest height of a picture that phones can draw, in pixels. */
const MOST_HEIGHT = 8000

/** Writes the top of a long picture as a small JPEG, whose width divided by its height is `ratio`. */
export const writePictureBeginning = async (
  uri: string,
  ratio: number,
  beginning: FilePath
): Promise<void> => {
  const { ImageManipulator } = await import("expo-image-manipulator")
  const reading = ImageManipulator.manipulate(uri, { maxHeight: MOST_HEIGHT })
  const whole = await reading.renderAsync()
  const { height, width } = whole
  const cutting = ImageManipulator.manipulate(whole)
  cutting.crop({ originX: 0, originY: 0, width, height: Math.min(height, Math.round(width / ratio)) })
  await writeJpeg(cutting, beginning, 0.8)
  for (const held of [reading, whole, cutting]) held.release()
}
