// Folders lie on the computer, which may run Windows while the phone does not: their paths are texts here, read by the
// rules of the computer.

type Separator = "/" | "\\"

interface AbsolutePath {
  /** Ends with a separator. */
  readonly root: string
  readonly separator: Separator
  readonly segments: ReadonlyArray<string>
}

export const isWindowsDrivePath = (path: string) => /^[a-z]:(?:$|[\\/])/i.test(path)
const isUncPath = (path: string) => path.startsWith("\\\\")
export const isWindowsAbsolutePath = (path: string) => isUncPath(path) || isWindowsDrivePath(path)
export const isExplicitRelativePath = (path: string) => /^\.\.?(?:$|[\\/])/.test(path)
export const isWindowsPlatform = (platform: string) => /^win/i.test(platform)

/** Whether this is a Windows path, with a drive or a share, for a computer that does not run Windows. */
export const isUnsupportedWindowsProjectPath = (path: string, platform: string) =>
  isWindowsAbsolutePath(path) && !isWindowsPlatform(platform)

const isPosixPath = (path: string) => path.startsWith("/")

/** A backslash is an ordinary character of a POSIX name. */
export const separatorOf = (path: string): Separator =>
  isWindowsAbsolutePath(path) || (!isPosixPath(path) && path.includes("\\")) ? "\\" : "/"

export const hasTrailingPathSeparator = (path: string) => (isPosixPath(path) ? /\/$/ : /[\\/]$/).test(path)

const splitPathSegments = (text: string, separator: Separator) =>
  text.split(separator === "/" ? /\/+/ : /[\\/]+/).filter((piece) => piece !== "")

export const splitAbsolutePath = (path: string): AbsolutePath | null => {
  if (isWindowsDrivePath(path)) {
    return {
      root: `${path.slice(0, 2)}\\`,
      separator: "\\",
      segments: splitPathSegments(path.slice(3), "\\")
    }
  }
  if (isPosixPath(path)) {
    return { root: "/", separator: "/", segments: splitPathSegments(path, "/") }
  }
  if (!isUncPath(path)) return null
  const [server, share, ...segments] = splitPathSegments(path, "\\")
  return share === undefined ? null : { root: `\\\\${server}\\${share}\\`, separator: "\\", segments }
}

/** The path as it is sent to the computer: without separators at its end, but for a root. */
export const normalizeProjectPathForDispatch = (path: string): string => {
  const trimmed = path.trim()
  if (/^[a-z]:[\\/]$/i.test(trimmed)) return trimmed
  const kept = trimmed.replace(isPosixPath(trimmed) ? /\/+$/ : /[\\/]+$/, "")
  if (kept === "") return trimmed
  return /^[a-z]:$/i.test(kept) ? `${kept}\\` : kept
}

/** Equal for paths that name the same folder. Windows does not tell letters by their case. */
export const normalizeProjectPathForComparison = (path: string): string => {
  const normalized = normalizeProjectPathForDispatch(path)
  return isWindowsAbsolutePath(normalized) ? normalized.replaceAll("/", "\\").toLowerCase() : normalized
}

/** Never leads above the root of the base. */
export const resolveProjectPathForDispatch = (path: string, base?: string | null): string => {
  const trimmed = path.trim()
  const from = isExplicitRelativePath(trimmed)
    ? splitAbsolutePath(normalizeProjectPathForDispatch(base ?? ""))
    : null
  if (from === null) return normalizeProjectPathForDispatch(trimmed)
  const segments = [...from.segments]
  for (const piece of splitPathSegments(trimmed, "\\")) {
    if (piece === "..") segments.pop()
    else if (piece !== ".") segments.push(piece)
  }
  return normalizeProjectPathForDispatch(from.root + segments.join(from.separator))
}

export const findProjectByPath = <
  Project extends { readonly workspaceRoot?: string | undefined; readonly cwd?: string | undefined }
>(
  projects: ReadonlyArray<Project>,
  path: string
): Project | undefined => {
  const wanted = normalizeProjectPathForComparison(path)
  if (wanted === "") return undefined
  return projects.find(({ cwd, workspaceRoot }) => {
    const root = workspaceRoot ?? cwd
    return root !== undefined && normalizeProjectPathForComparison(root) === wanted
  })
}

export const inferProjectTitleFromPath = (path: string): string => {
  const normalized = normalizeProjectPathForDispatch(path)
  const segments = splitAbsolutePath(normalized)?.segments ?? splitPathSegments(normalized, "\\")
  return segments.at(-1) ?? normalized
}
