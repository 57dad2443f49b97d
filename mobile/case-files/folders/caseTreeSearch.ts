import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { textFinder } from "@quarnix/shared/textFinder"

// Computers have no index of the names in a case. The phone asks for one folder after the other, the upper ones first.

const CASE_TREE_SEARCH_MAX_DEPTH = 4
const CASE_TREE_SEARCH_MAX_DIRS = 50
export const CASE_TREE_SEARCH_DEBOUNCE_MS = 300

const AT_ONCE = 4

export interface CaseTreeSearchMatch {
  readonly entry: FilesystemBrowseEntry
  /** The folders between the case's own and the entry; empty for what lies in the case's own. */
  readonly parentLabel: string
  /** The same by their paths, with the case's own at the beginning. */
  readonly ancestorPaths: ReadonlyArray<string>
}

export interface CaseTreeSearchResult {
  readonly matches: ReadonlyArray<CaseTreeSearchMatch>
  /** Folders were left out. */
  readonly truncated: boolean
  readonly searchedDirs: number
}

const EMPTY_CASE_TREE_SEARCH_RESULT: CaseTreeSearchResult = {
  matches: [],
  truncated: false,
  searchedDirs: 0
}

export const normalizeSearchQuery = (query: string): string => query.trim().toLowerCase()

type Entries = ReadonlyArray<FilesystemBrowseEntry>

interface CaseTreeSearch {
  readonly rootPath: string
  readonly query: string
  /** What is known of folders by their paths. The search adds what it learns. */
  readonly cache: Map<string, Entries>
  /** Null for a folder that cannot be listed. */
  readonly browse: (path: string) => Promise<Entries | null>
  readonly signal?: AbortSignal
}

interface Directory {
  readonly names: ReadonlyArray<string>
  /** From the root down to itself. */
  readonly paths: ReadonlyArray<string>
}

export const searchCaseTree = async (search: CaseTreeSearch): Promise<CaseTreeSearchResult> => {
  const { browse, cache, rootPath, signal } = search
  const query = normalizeSearchQuery(search.query)
  if (query === "") return EMPTY_CASE_TREE_SEARCH_RESULT

  const list = async ({ paths }: Directory): Promise<Entries> => {
    const path = paths.at(-1)!
    const known = cache.get(path)
    if (known !== undefined) return known
    const entries = await browse(path).catch(() => null)
    if (entries !== null) cache.set(path, entries)
    return entries ?? []
  }

  const finds = textFinder(query)
  const matches: Array<CaseTreeSearchMatch> = []
  const seen = new Set([rootPath])
  let queue: ReadonlyArray<Directory> = [{ names: [], paths: [rootPath] }]
  let truncated = false
  let searchedDirs = 0
  while (queue.length > 0) {
    if (signal?.aborted === true) break
    const batch = queue.slice(0, Math.min(AT_ONCE, CASE_TREE_SEARCH_MAX_DIRS - searchedDirs))
    if (batch.length === 0) return { matches, truncated: true, searchedDirs }
    const listings = await Promise.all(batch.map(list))
    const found: Array<Directory> = []
    for (const [index, { names, paths }] of batch.entries()) {
      for (const entry of listings[index]!) {
        if (finds(entry.name)) {
          matches.push({ entry, parentLabel: names.join(" › "), ancestorPaths: paths })
        }
        if (entry.kind !== "directory" || seen.has(entry.fullPath)) continue
        if (names.length === CASE_TREE_SEARCH_MAX_DEPTH) truncated = true
        else {
          seen.add(entry.fullPath)
          found.push({ names: [...names, entry.name], paths: [...paths, entry.fullPath] })
        }
      }
    }
    searchedDirs += batch.length
    queue = [...queue.slice(batch.length), ...found]
  }
  return { matches, truncated, searchedDirs }
}

export const caseTreeSearchTruncationNote = (result: CaseTreeSearchResult): string | null =>
  result.truncated ? `只搜了前 ${result.searchedDirs} 个文件夹` : null
