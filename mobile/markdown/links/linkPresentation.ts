import { normalizeMarkdownLinkDestination, webPage } from "./destinations"
import { type MarkdownFileIconKey, resolveMarkdownFileIcon } from "./fileIcons"
import { inlineCodeFilePathCandidate, parseMarkdownFileLink } from "./fileLinks"
import { fileBasename, type FilePathPosition, formatFilePathPosition } from "./filePaths"

/** How a link shows, and where it leads. */
export type MarkdownLinkPresentation =
  | { readonly kind: "external"; readonly href: string; readonly host: string }
  /** A file, which is shown by its label in place of the link's own text. */
  | ({
      readonly kind: "file"
      readonly href: string
      readonly icon: MarkdownFileIconKey
      readonly label: string
    } & FilePathPosition)
  /** Any other link. Without an address it is a text that cannot be pressed. */
  | { readonly kind: "link"; readonly href: string | null }

const OPENABLE = /^(?:mailto|tel|veskora-cite):/i

/**
 * A file on another server, such as "\\server\scans\a.pdf". Opening it tells that server who reads it, so the link names the
 * server.
 */
const SERVER = /^[\\/]{2,}([^\\/]+)/

const labelOf = (position: FilePathPosition): string => {
  const name = fileBasename(formatFilePathPosition(position))
  const server = SERVER.exec(position.path)?.[1]
  return server === undefined ? name : `${name}（${server}）`
}

export const resolveMarkdownLinkPresentation = (link: string): MarkdownLinkPresentation => {
  const href = normalizeMarkdownLinkDestination(link)
  const page = webPage(href)
  if (page !== null) return { kind: "external", href: page.href, host: page.hostname }
  const position = parseMarkdownFileLink(href)
  if (position === null) return { kind: "link", href: OPENABLE.test(href) ? href : null }
  return {
    kind: "file",
    href,
    icon: resolveMarkdownFileIcon(position.path),
    label: labelOf(position),
    ...position
  }
}

/** Presents inline code that names a file as a link to that file. Null for any other code. */
export const resolveMarkdownInlineCodePresentation = (code: string) => {
  const path = inlineCodeFilePathCandidate(code)
  const presentation = path === null ? null : resolveMarkdownLinkPresentation(path)
  return presentation?.kind === "file" ? presentation : null
}

/** Citations are links within the app. */
export const isCitation = (href: string): boolean => href.startsWith("veskora-cite://")
