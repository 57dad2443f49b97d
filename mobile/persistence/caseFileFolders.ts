import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { files } from "../platform/storage/files/files"

// Each of these two folders has one folder for each computer, named after the computer's id by `folderOfId`.

/** Holds the cached files of cases. The system may empty it when space is short, and so may the lawyer. */
export const CASE_FILE_CHUNK_CACHE_DIRECTORY = "cache/case-files"

/**
 * Holds the lists of these files, and what the lawyer has saved herself: phones empty all caches by themselves, also the night
 * before a hearing. Earlier versions kept everything in the cache.
 */
export const CASE_FILE_MANIFESTS = "document/case-files"

export const CASE_FILE_FOLDERS = [CASE_FILE_CHUNK_CACHE_DIRECTORY, CASE_FILE_MANIFESTS] as const

/** The computers of which case files are on the phone, also those that are no longer paired. */
export const computersWithCaseFiles = async (): Promise<ReadonlyArray<EnvironmentId>> => {
  const folders = (await Promise.all(CASE_FILE_FOLDERS.map(files.list))).flat()
  return [...new Set(folders.map(({ name }) => name))].map((name) =>
    EnvironmentId.make(decodeURIComponent(name))
  )
}
