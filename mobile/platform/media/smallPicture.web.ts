import { jpegBlob } from "./jpegBlob.web"
import type { SmallPicture } from "./smallPicture"

export const smallPicture: SmallPicture = async (path, width) =>
  URL.createObjectURL(await jpegBlob(path, (whole) => width / whole.width))
