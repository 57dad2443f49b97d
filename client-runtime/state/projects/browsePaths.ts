import {
  hasTrailingPathSeparator,
  isWindowsAbsolutePath,
  isWindowsPlatform,
  normalizeProjectPathForDispatch,
  separatorOf,
  splitAbsolutePath
} from "./projectPaths.ts"

// A field in which the user types a folder: up to the last separator it names the folder to list, and what follows
// filters the list.

const afterLastSeparator = (path: string) =>
  (path.startsWith("/") ? path.lastIndexOf("/") : Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\"))) + 1

export const isFilesystemBrowseQuery = (text: string, platform = ""): boolean =>
  /^(?:\.\.?[\\/]|\/|~\/)/.test(text) || (isWindowsPlatform(platform) && isWindowsAbsolutePath(text))

/** To Windows a bare "C:" is whatever folder was last used there. The user means the drive. */
const withDriveRoot = (path: string) => (/^[a-z]:$/i.test(path) ? `${path}\\` : path)

/** A text without a separator names a folder as a whole. */
export const getBrowseDirectoryPath = (path: string): string => {
  const typed = withDriveRoot(path)
  return typed.slice(0, afterLastSeparator(typed) || typed.length)
}

export const getBrowseLeafPathSegment = (path: string): string => {
  const typed = withDriveRoot(path)
  return typed.slice(afterLastSeparator(typed))
}

/** The folder above, or null if there is none. */
export const getBrowseParentPath = (path: string): string | null => {
  const normalized = normalizeProjectPathForDispatch(path)
  const absolute = splitAbsolutePath(normalized)
  if (absolute === null) return normalized.slice(0, afterLastSeparator(normalized)) || null
  const { root, segments, separator } = absolute
  if (segments.length === 0) return null
  return (
    root +
    segments
      .slice(0, -1)
      .map((segment) => segment + separator)
      .join("")
  )
}

export const canNavigateUp = (path: string): boolean =>
  hasTrailingPathSeparator(path) && getBrowseParentPath(path) !== null

export const appendBrowsePathSegment = (path: string, name: string): string =>
  getBrowseDirectoryPath(path) + name + separatorOf(path)

export const ensureBrowseDirectoryPath = (path: string): string => {
  const trimmed = path.trim()
  return trimmed === "" || hasTrailingPathSeparator(trimmed) ? trimmed : trimmed + separatorOf(trimmed)
}

/** Which folder to list for what is typed, by what to filter it, and where one goes up from there. */
export interface FilesystemBrowsePath {
  readonly isBrowsing: boolean
  readonly directoryPath: string
  readonly filterQuery: string
  readonly parentPath: string | null
  readonly canBrowseUp: boolean
}

export const getFilesystemBrowsePath = (
  query: string,
  platform = "",
  enabled = true
): FilesystemBrowsePath => {
  if (!enabled || !isFilesystemBrowseQuery(query, platform)) {
    return { isBrowsing: false, directoryPath: "", filterQuery: "", parentPath: null, canBrowseUp: false }
  }
  const directoryPath = getBrowseDirectoryPath(query)
  return {
    isBrowsing: true,
    directoryPath,
    filterQuery: getBrowseLeafPathSegment(query),
    parentPath: getBrowseParentPath(directoryPath),
    canBrowseUp: canNavigateUp(directoryPath)
  }
}

/** Entries that begin with a dot are shown only if the filter begins with one, too. */
export const filterFilesystemBrowseEntries = <Entry extends { readonly name: string }>(
  entries: ReadonlyArray<Entry>,
  filter: string
): { readonly visibleEntries: ReadonlyArray<Entry>; readonly exactEntry: Entry | undefined } => {
  const beginning = filter.toLowerCase()
  const visibleEntries = entries.filter(
    ({ name }) =>
      name.toLowerCase().startsWith(beginning) && (filter.startsWith(".") || !name.startsWith("."))
  )
  return {
    visibleEntries,
    exactEntry: filter === "" ? undefined : visibleEntries.find(({ name }) => name === filter)
  }
}
