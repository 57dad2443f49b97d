import type { WriteVideoThumbnail } from "./videoThumbnail"

/** No video can be read here. Tests replace `draw`. */
export const decoder: { draw: WriteVideoThumbnail } = {
  draw: () => Promise.reject(new Error("Nothing here reads videos."))
}

export const writeVideoThumbnail: WriteVideoThumbnail = (video, thumbnail) => decoder.draw(video, thumbnail)
