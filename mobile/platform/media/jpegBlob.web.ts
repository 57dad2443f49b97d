import { makeTurns } from "@quarnix/shared/turns"
import type { FilePath } from "../storage/files/filePath"
import { readBlob } from "../storage/files/files.web"

/** A whole photograph takes some 50 MB: never two at once. */
const alone = makeTurns()

interface Size {
  readonly width: number
  readonly height: number
}

/** Makes a JPEG of a picture that the browser has read, at this scale but never enlarged. */
export const jpegOf = (whole: ImageBitmap, scaleOf: (whole: Size) => number): Promise<Blob> => {
  const scale = Math.min(1, scaleOf(whole))
  const canvas = new OffscreenCanvas(Math.ceil(whole.width * scale), Math.ceil(whole.height * scale))
  const context = canvas.getContext("2d")!
  context.imageSmoothingQuality = "high"
  context.fillStyle = "white"
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(whole, 0, 0, canvas.width, canvas.height)
  whole.close()
  return canvas.convertToBlob({ type: "image/jpeg", quality: 0.9 })
}

/** Makes a JPEG of a picture in one of the app's files. Rejects if the browser cannot read it. */
export const jpegBlob = (path: FilePath, scaleOf: (whole: Size) => number): Promise<Blob> =>
  alone(async () => {
    const file = await readBlob(path)
    if (file === null) throw new Error("There is no file to show")
    return jpegOf(await createImageBitmap(file), scaleOf)
  })
