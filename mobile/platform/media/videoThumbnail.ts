import type { FilePath } from "../storage/files/filePath"
import { files } from "../storage/files/files"
import { THUMBNAIL_SIDE } from "./thumbnailSide"
import { writeJpeg } from "./writeJpeg"

/** Writes the first picture of a video as a small JPEG. Rejects for a video that this system cannot read itself. */
export type WriteVideoThumbnail = (video: FilePath, thumbnail: FilePath) => Promise<void>

const SIZE = { maxWidth: THUMBNAIL_SIDE, maxHeight: THUMBNAIL_SIDE }

// Only for files on this device: while the system loads a video from a server, it answers none of the app's other calls.
export const writeVideoThumbnail: WriteVideoThumbnail = async (video, thumbnail) => {
  const { createVideoPlayer } = await import("expo-video")
  const { ImageManipulator } = await import("expo-image-manipulator")
  const player = createVideoPlayer(await files.uri(video))
  try {
    const [frame] = await player.generateThumbnailsAsync([0], SIZE)
    const drawing = ImageManipulator.manipulate(frame!)
    await writeJpeg(drawing, thumbnail, 0.8)
    for (const held of [frame!, drawing]) held.release()
  } finally {
    // The player holds a decoder, and a phone has few.
    player.release()
  }
}
