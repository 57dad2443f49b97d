import { isWindowsAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import {
  normalizeMarkdownLinkDestination,
  parseFileUrlHref,
  safeDecodeURIComponent,
  splitMarkdownLinkSearchAndHash,
  stripSlashPrefixedWindowsDrive
} from "./destinations"
import {
  fileBasename,
  type FilePathPosition,
  hasLineSuffix,
  splitFilePathPosition,
  withoutLineSuffix
} from "./filePaths"

// Agents write the names of files as they come: whole paths, paths from the case's folder, with a line or without.

const KNOWN_EXTENSIONLESS_FILE_NAMES = new Set(
  `Makefile makefile GNUmakefile Dockerfile Containerfile Justfile justfile Rakefile Gemfile Procfile Brewfile Caddyfile
  Vagrantfile Jenkinsfile Podfile Fastfile BUILD WORKSPACE LICENSE LICENCE COPYING NOTICE AUTHORS CONTRIBUTORS CHANGELOG
  README CODEOWNERS`.split(/\s+/)
)

/** "/Users/…" is a file. Other links that begin with "/" are more often pages of a web site. */
const SYSTEM_FOLDER =
  /^\/(?:Users|home|tmp|var|etc|opt|mnt|Volumes|private|root|usr|s?bin|lib(?:64)?|srv|dev|proc|sys|run|boot|media|workspaces?)\//

/** "聊天记录@张三.png" is a file, not a mail address. */
const MAIL_ADDRESS = /^[\w.+-]+@[\w.-]+$/

const SCHEME = /^[a-z][a-z\d+.-]*:/i
const ENDING = /\.[\w-]+$/

/** Letters of all languages, and blanks between words. */
const WORD = String.raw`(?:[\w.()[\]{}#&+,'%~!=;$@^-]|[^\0-\x7f\s])+`
const NAME = String.raw`${WORD}(?:[ \u00a0\u3000]+${WORD})*`
const POSITION = String.raw`(?::\d+){0,2}`
const PATH_WITH_FOLDERS = new RegExp(`^(?:${NAME}/)+${NAME}${POSITION}$`)
const NAME_ALONE = new RegExp(`^${NAME}${POSITION}$`)

const isFilePath = (written: string, path: string): boolean => {
  if (isWindowsAbsolutePath(path) || /^(?:~|\.\.?)[\\/]/.test(path)) return true
  if (path.startsWith("/")) {
    const name = written.slice(written.lastIndexOf("/") + 1)
    return (
      SYSTEM_FOLDER.test(written) ||
      hasLineSuffix(written) ||
      KNOWN_EXTENSIONLESS_FILE_NAMES.has(name) ||
      ENDING.test(name)
    )
  }
  if (KNOWN_EXTENSIONLESS_FILE_NAMES.has(path) || PATH_WITH_FOLDERS.test(written.replaceAll("\\", "/")))
    return true
  return NAME_ALONE.test(path) && !MAIL_ADDRESS.test(path) && ENDING.test(withoutLineSuffix(path))
}

/** The file that a link leads to, or null where it leads elsewhere. */
export const parseMarkdownFileLink = (link: string): FilePathPosition | null => {
  const destination = normalizeMarkdownLinkDestination(link)
  if (destination === "" || /^(?:#|\/\/)/.test(destination)) return null
  const { hash, path } =
    (/^file:/i.test(destination) ? parseFileUrlHref(destination) : null) ??
    splitMarkdownLinkSearchAndHash(destination)
  const written = stripSlashPrefixedWindowsDrive(safeDecodeURIComponent(path.trim()))
  if (written === "") return null
  const scheme = isWindowsAbsolutePath(written) ? null : SCHEME.exec(written)
  // "笔记.md:12" has a line, "mailto:" has not.
  if (scheme !== null && !/^\d+(?::\d+)?$/.test(written.slice(scheme[0].length))) return null
  const position = splitFilePathPosition(written, safeDecodeURIComponent(hash.trim()))
  return isFilePath(written, position.path) ? position : null
}

const GENERIC_DOMAIN_SUFFIXES = new Set(
  "com net org io dev app ai co edu gov mil info biz xyz me tv cc gg chat cloud site online tech store link".split(
    " "
  )
)
const COUNTRY_DOMAIN_SUFFIXES = new Set(
  "uk de fr nl se no fi dk pl ch at be es it pt eu us ca au nz jp kr cn br ru mx ie cz tr sg hk".split(" ")
)

export const isHostOrNumber = (name: string, hasLine: boolean): boolean => {
  if (name === "localhost" || /^\d+(?:\.\d+)+$/.test(name)) return true
  const domain = /\.([^.]*)$/.exec(name)?.[1]
  return (
    domain !== undefined &&
    (GENERIC_DOMAIN_SUFFIXES.has(domain) || (!hasLine && COUNTRY_DOMAIN_SUFFIXES.has(domain)))
  )
}

/** An ending needs a letter: "8000/21.75" is a sum, not a file. */
const ENDING_WITH_LETTER = /\.[\w-]*[a-z][\w-]*$/i

/** The text of inline code if it reads as a path, else null. A path has a folder or a line number, and no blanks. */
export const inlineCodeFilePathCandidate = (code: string): string | null => {
  const text = code.trim()
  if (text === "" || /[\s`]/.test(text)) return null
  const isWindows = isWindowsAbsolutePath(text)
  const path = isWindows ? text : text.replaceAll("\\", "/")
  const hasLine = hasLineSuffix(path)
  if (!hasLine && !/[\\/]/.test(path)) return null
  if (isWindows || /^(?:~\/|\.\.?\/|\/)/.test(path)) return path
  const file = withoutLineSuffix(path)
  const first = file.split("/", 1)[0]!
  if (!first.startsWith(".") && isHostOrNumber(first.toLowerCase(), hasLine)) return null
  return hasLine || ENDING_WITH_LETTER.test(fileBasename(file)) ? path : null
}
