import { makeTurns } from "@quarnix/shared/turns"
import { readBlob } from "../storage/files.web"
import type { SmallPicture } from "./smallPicture"

/** A whole photograph takes some 50 MB: never two at once. */
const alone = makeTurns()

export const smallPicture: SmallPicture = (path, width) =>
  alone(async () => {
    const file = await readBlob(path)
    if (file === null) throw new Error("There is no file to show")
    const whole = await createImageBitmap(file)
    const scale = Math.min(1, width / whole.width)
    const canvas = new OffscreenCanvas(Math.ceil(whole.width * scale), Math.ceil(whole.height * scale))
    const context = canvas.getContext("2d")!
    context.imageSmoothingQuality = "high"
    context.fillStyle = "white"
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.drawImage(whole, 0, 0, canvas.width, canvas.height)
    whole.close()
    return URL.createObjectURL(await canvas.convertToBlob({ type: "image/jpeg", quality: 0.9 }))
  })
