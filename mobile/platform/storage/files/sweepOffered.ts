import type { FilePath } from "./filePath"
import { files } from "./files"

/** Other apps do not tell when they have read a file, so it is kept for a day. */
const KEPT_MS = 86_400_000

/** Removes what was offered to other apps before yesterday. The names in the folder begin with the time, in milliseconds. */
export const sweepOffered = async (folder: FilePath): Promise<void> => {
  for (const { name } of await files.list(folder)) {
    if (Number.parseInt(name, 10) < Date.now() - KEPT_MS) await files.remove(`${folder}/${name}`)
  }
}
