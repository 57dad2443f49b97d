import { File } from "expo-file-system"
import { newFileAt } from "./fileAt"
import type { FilePath } from "./filePath"
import { sayingFullDisk } from "./fullDisk"

/** Writes what an address serves into a file. Rejects without a trace of it when that fails or is cancelled. */
export type Download = (url: string, path: FilePath, signal: AbortSignal) => Promise<void>

export const download: Download = async (url, path, signal) => {
  const file = newFileAt(path)
  try {
    await sayingFullDisk(File.downloadFileAsync(url, file, { signal, idempotent: true }))
  } catch (error) {
    if (file.exists) file.delete()
    throw error
  }
}
