// Both folders have one for each computer, named after its id: `folderOfId`.

/** Holds the cached files of cases. The system may empty it when space is short, and so may the lawyer. */
export const CASE_FILE_CHUNK_CACHE_DIRECTORY = "cache/case-files"

/**
 * Holds the lists of these files, and what the lawyer has saved herself: phones empty all caches by themselves, also the night before a hearing.
 * Earlier versions kept everything in the cache.
 */
export const CASE_FILE_MANIFESTS = "document/case-files"

export const CASE_FILE_FOLDERS = [CASE_FILE_CHUNK_CACHE_DIRECTORY, CASE_FILE_MANIFESTS] as const
