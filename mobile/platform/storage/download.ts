import { Directory, File, Paths } from "expo-file-system"
import { fileNames, type FilePath } from "./filePath"

/** Writes what an address serves into a file. Rejects without a trace of it when that fails or is cancelled. */
export type Download = (url: string, path: FilePath, signal: AbortSignal) => Promise<void>

export const download: Download = async (url, path, signal) => {
  const [root, ...names] = fileNames(path)
  const file = new File(Paths[root], ...names)
  new Directory(file.parentDirectory).create({ intermediates: true, idempotent: true })
  try {
    await File.downloadFileAsync(url, file, { signal, idempotent: true })
  } catch (error) {
    if (file.exists) file.delete()
    throw error
  }
}
