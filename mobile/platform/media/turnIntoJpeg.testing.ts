import { files } from "../storage/files/files"
import type { TurnIntoJpeg } from "./turnIntoJpeg"

/** The first bytes of every JPEG. Here they are the whole file. */
export const JPEG = "\xff\xd8\xff"

/** Turns every picture into the same JPEG, except one whose content ends in "broken". */
export const turnIntoJpeg: TurnIntoJpeg = async (path) => {
  if ((await files.readText(path))?.endsWith("broken")) return null
  await files.write(
    path,
    Uint8Array.from(JPEG, (character) => character.charCodeAt(0))
  )
  return JPEG.length
}
