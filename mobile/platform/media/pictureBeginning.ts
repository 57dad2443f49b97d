import type { FilePath } from "../storage/files/filePath"
import { writeJpeg } from "./writeJpeg"

/** In pixels. What draws for a phone knows no longer pictures. */
const MOST_HEIGHT = 8000

/** Writes what a long picture begins with as a small JPEG. The ratio is that of its width to its height. */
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
