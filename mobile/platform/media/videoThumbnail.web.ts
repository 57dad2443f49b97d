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

export const writeVideoThumbnail: WriteVideoThumbnail = async (path, thumbnail) => {
  const file = await readBlob(path)
  if (file === null) throw new Error("There is no video")
  const address = URL.createObjectURL(file)
  const video = document.createElement("video")
  try {
    await shown(video, address)
    const picture = await createImageBitmap(video)
    const jpeg = await jpegOf(picture, ({ height, width }) => THUMBNAIL_SIDE / Math.max(height, width))
    await writeBlob(thumbnail, jpeg)
  } finally {
    // Without this the browser keeps what it has decoded.
    video.removeAttribute("src")
    video.load()
    URL.revokeObjectURL(address)
  }
}
