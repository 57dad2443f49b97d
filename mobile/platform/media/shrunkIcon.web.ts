import type { ShrunkIcon } from "./shrunkIcon"

export const shrunkIcon: ShrunkIcon = async (address, longestSide) => {
  const whole = await createImageBitmap(await (await fetch(address)).blob())
  const scale = Math.min(1, longestSide / Math.max(whole.width, whole.height))
  const canvas = new OffscreenCanvas(Math.ceil(whole.width * scale), Math.ceil(whole.height * scale))
  const context = canvas.getContext("2d")!
  context.imageSmoothingQuality = "high"
  context.drawImage(whole, 0, 0, canvas.width, canvas.height)
  whole.close()
  const blob = await canvas.convertToBlob({ type: "image/png" })
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener("load", () => resolve(reader.result as string))
    reader.addEventListener("error", () => reject(reader.error))
    reader.readAsDataURL(blob)
  })
}
