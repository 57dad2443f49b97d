import { File } from "expo-file-system"
import type { FilePath } from "./filePath"
import { replaceFile } from "./files"

/** Writes what an address serves into a file. The file appears at its place when it is whole, or not at all. */
export type Download = (url: string, path: FilePath, signal: AbortSignal) => Promise<void>

export const download: Download = (url, path, signal) =>
  replaceFile(path, async (temporary) => {
    await File.downloadFileAsync(url, temporary, { signal, idempotent: true })
  })
