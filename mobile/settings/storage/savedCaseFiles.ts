import type { FilePath } from "../../platform/storage/filePath"
import { files } from "../../platform/storage/files"

// Documents that the user keeps on the phone for a place without a network.

const FOLDER = "cache/case-files"

export interface CaseFileCacheSummary {
  readonly fileCount: number
  readonly totalBytes: number
}

/** Not what the app notes about them, nor what is still being written. */
const isDocument = (name: string) => name !== "manifest.json" && !name.endsWith(".tmp")

const sizesBelow = async (folder: FilePath): Promise<ReadonlyArray<number>> => {
  const found = await files.list(folder)
  const sizes = found.map(({ isDirectory, name, size }) => {
    if (isDirectory) return sizesBelow(`${folder}/${name}`)
    return isDocument(name) ? [size] : []
  })
  return (await Promise.all(sizes)).flat()
}

export const inspectCaseFileCache = async (): Promise<CaseFileCacheSummary> => {
  const sizes = await sizesBelow(FOLDER)
  return { fileCount: sizes.length, totalBytes: sizes.reduce((sum, size) => sum + size, 0) }
}

export const clearCaseFileCache = (): Promise<void> => files.remove(FOLDER)
