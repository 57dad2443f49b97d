import { readBlob, writeBlob } from "../storage/files/files.web"
import { jpegOf } from "./jpegBlob.web"
import { THUMBNAIL_SIDE } from "./thumbnailSide"
import type { WriteVideoThumbnail } from "./videoThumbnail"

/** Resolves once the first picture of the video can be drawn. */
const shown = (video: HTMLVideoElement, address: string) =>
  new Promise<void>((resolve, reject) => {
    video.addEventListener("loadeddata", () => resolve())
    video.addEventListener("error", () => reject(new Error("The browser cannot read this video")))
    video.muted = true
    video.preload = "auto"
    video.src = address
  })

const AGAIN_MS = 50
const MOST_TRIES = 20

/** A busy browser says that the first picture can be drawn a moment before it lets anybody do so. */
const firstPicture = async (video: HTMLVideoElement): Promise<ImageBitmap> => {
  for (let tries = 1; ; tries++) {
    try {
      return await createImageBitmap(video)
    } catch (error) {
      if (tries === MOST_TRIES) throw error
      await new Promise((resolve) => setTimeout(resolve, AGAIN_MS))
    }
  }
}

export const writeVideoThumbnail: WriteVideoThumbnail = async (path, thumbnail) => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no video")
  const address = URL.createObjectURL(file)
  const video = document.createElement("video")
  try {
    await shown(video, address)
    const picture = await firstPicture(video)
    const jpeg = await jpegOf(picture, ({ height, width }) => THUMBNAIL_SIDE / Math.max(height, width))
    await writeBlob(thumbnail, jpeg)
  } finally {
    // Without this the browser keeps what it has decoded.
    video.removeAttribute("src")
    video.load()
    URL.revokeObjectURL(address)
  }
}
