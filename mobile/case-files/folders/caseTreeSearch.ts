import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { textFinder } from "@quarnix/shared/textFinder"
import type { ListedFolder } from "./caseFolderAtom"

// Computers have no index of the names in a case. The phone asks for one folder after the other, the upper ones first.

const CASE_TREE_SEARCH_MAX_DEPTH = 4
const CASE_TREE_SEARCH_MAX_DIRS = 50
export const CASE_TREE_SEARCH_DEBOUNCE_MS = 300

const AT_ONCE = 4

export interface CaseTreeSearchMatch {
  readonly entry: FilesystemBrowseEntry
  /** Names of the folders between the case's own folder and the entry. Empty for an entry in the case's own folder. */
  readonly parentLabel: string
  /** Paths of the same folders, with the case's own at the beginning. */
  readonly ancestorPaths: ReadonlyArray<string>
}

export interface CaseTreeSearchResult {
  readonly matches: ReadonlyArray<CaseTreeSearchMatch>
  /** True if the search has left out folders. */
  readonly truncated: boolean
  readonly searchedDirs: number
  /** Number of folders that could not be listed. The file may lie in one of them. */
  readonly unopenedDirs: number
  /** When the oldest of the searched lists came. Null if the computer has just sent all of them. */
  readonly savedAt: string | null
}

const EMPTY_CASE_TREE_SEARCH_RESULT: CaseTreeSearchResult = {
  matches: [],
  truncated: false,
  searchedDirs: 0,
  unopenedDirs: 0,
  savedAt: null
}

export const normalizeSearchQuery = (query: string): string => query.trim().toLowerCase()

/** What folders hold, by their paths, also while they are still being asked for. */
export type FolderCache = Map<string, Promise<ListedFolder | null>>

interface CaseTreeSearch {
  readonly rootPath: string
  readonly query: string
  /** The search adds each folder as soon as it asks for it, so that the next search does not ask again. */
  readonly cache: FolderCache
  /** Lists a folder. Null for one that cannot be listed. */
  readonly browse: (path: string) => Promise<ListedFolder | null>
  /** The papers that can be read on the phone, by their paths. Asked for where a folder cannot be listed. */
  readonly papers: () => Promise<ReadonlyArray<string>>
  readonly signal?: AbortSignal
}

interface Directory {
  readonly names: ReadonlyArray<string>
  /** Paths of the folders from the case's own down to this one. */
  readonly paths: ReadonlyArray<string>
}

/** The match for a paper at `path`, with all folders that lead there. Null if it does not lie in the given folder. */
const walkedTo = ({ names, paths }: Directory, path: string): CaseTreeSearchMatch | null => {
  const folder = paths.at(-1)!
  const rest = path.startsWith(folder) ? path.slice(folder.length) : ""
  if (!/^[\\/]/.test(rest)) return null
  const steps = [...rest.matchAll(/[\\/]([^\\/]+)/g)].map(({ 0: step, 1: name = "", index }) => ({
    name,
    path: folder + rest.slice(0, index + step.length)
  }))
  const [entry, ...above] = steps.toReversed()
  if (entry === undefined) return null
  const between = above.toReversed()
  return {
    entry: { name: entry.name, fullPath: path, kind: "file" },
    parentLabel: [...names, ...between.map(({ name }) => name)].join(" › "),
    ancestorPaths: [...paths, ...between.map((step) => step.path)]
  }
}

const earlier = (a: string | null, b: string | null) => (a === null || (b !== null && b < a) ? b : a)

export const searchCaseTree = async (search: CaseTreeSearch): Promise<CaseTreeSearchResult> => {
  const { browse, cache, papers, rootPath, signal } = search
  const query = normalizeSearchQuery(search.query)
  if (query === "") return EMPTY_CASE_TREE_SEARCH_RESULT

  const list = async ({ paths }: Directory): Promise<ListedFolder | null> => {
    const path = paths.at(-1)!
    const known = cache.get(path)
    if (known !== undefined) return known
    const asked = browse(path).catch(() => null)
    cache.set(path, asked)
    const listed = await asked
    // A folder that could not be listed is asked for again by the next search.
    if (listed === null && cache.get(path) === asked) cache.delete(path)
    return listed
  }

  const finds = textFinder(query)
  const matches: Array<CaseTreeSearchMatch> = []
  const unopened: Array<Directory> = []
  const seen = new Set([rootPath])
  let queue: ReadonlyArray<Directory> = [{ names: [], paths: [rootPath] }]
  let truncated = false
  let searchedDirs = 0
  let savedAt: string | null = null
  while (queue.length > 0) {
    if (signal?.aborted === true) break
    const batch = queue.slice(0, Math.min(AT_ONCE, CASE_TREE_SEARCH_MAX_DIRS - searchedDirs))
    if (batch.length === 0) {
      truncated = true
      break
    }
    const listings = await Promise.all(batch.map(list))
    const found: Array<Directory> = []
    for (const [index, directory] of batch.entries()) {
      const { names, paths } = directory
      const listed = listings[index] ?? null
      if (listed === null) {
        unopened.push(directory)
        continue
      }
      savedAt = earlier(savedAt, listed.savedAt)
      for (const entry of listed.entries) {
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
  if (unopened.length > 0) {
    const kept = await papers().catch(() => [])
    const walked = kept.flatMap((path) => unopened.map((directory) => walkedTo(directory, path)))
    matches.push(...walked.filter((match) => match !== null).filter(({ entry }) => finds(entry.name)))
  }
  return { matches, truncated, searchedDirs, unopenedDirs: unopened.length, savedAt }
}

export const caseTreeSearchTruncationNote = (result: CaseTreeSearchResult): string | null =>
  result.truncated ? `只搜了前 ${result.searchedDirs} 个文件夹` : null

/** Why a file may exist that the search did not find. Null if it has looked into every folder. */
export const whyNotAllSearched = (result: CaseTreeSearchResult): string | null =>
  result.unopenedDirs > 0
    ? "没能打开的文件夹里可能有，连上电脑后再找。"
    : caseTreeSearchTruncationNote(result)
