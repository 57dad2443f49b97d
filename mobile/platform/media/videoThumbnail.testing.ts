import type { WriteVideoThumbnail } from "./videoThumbnail"

/** Tests put their own in its place: no video can be read here. */
export const decoder: { draw: WriteVideoThumbnail } = {
  draw: () => Promise.reject(new Error("Nothing here reads videos."))
}

export const writeVideoThumbnail: WriteVideoThumbnail = (video, thumbnail) => decoder.draw(video, thumbnail)
