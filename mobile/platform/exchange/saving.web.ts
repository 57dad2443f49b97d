import { readBlob } from "../storage/files/files.web"
import type { SaveFile } from "./saving"
import { download } from "./sharing.web"

/** The browser knows where downloads go, and asks if the user wants it so. */
export const saveFile: SaveFile = async ({ mimeType, name, path }, signal) => {
  const file = await readBlob(path)
  if (signal.aborted) return "cancelled"
  if (file === null) throw new Error("There is no file to save")
  download(file.slice(0, file.size, mimeType), name)
  return "saved"
}
