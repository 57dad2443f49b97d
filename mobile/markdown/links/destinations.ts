// Reads the destinations of links and pictures in a text, which can be web addresses or paths of files.

export const normalizeMarkdownLinkDestination = (destination: string): string =>
  destination.trim().replace(/^<([^]*)>$/, "$1")

/** Decodes the whole text, or leaves it as it is: a name that is half decoded would be another name. */
export const safeDecodeURIComponent = (text: string): string => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Writes a path as the address of a link or picture, so that no "#" or "?" in it begins an anchor or a query. */
export const addressOfPath = (path: string): string =>
  path.replaceAll("%", "%25").replaceAll("#", "%23").replaceAll("?", "%3F")

/** "/C:/案件" is how addresses write "C:/案件". */
export const stripSlashPrefixedWindowsDrive = (path: string): string =>
  path.replace(/^\/(?=[a-z]:[\\/])/i, "")

export interface PathAndHash {
  readonly path: string
  /** The anchor with its "#", or empty. */
  readonly hash: string
}

const FILE_ENDING = /\.[a-z]\w*$/i

/**
 * An anchor only follows a file's ending, as in "起诉状.docx#事实". Agents don't encode names, and lawyers number their files:
 * "证据#2.pdf" has no anchor.
 */
const splitAnchor = (destination: string): readonly [before: string, anchor: string] => {
  const parts = destination.split("#")
  const ended = parts.findIndex((part) => FILE_ENDING.test(part))
  const before = parts.slice(0, Math.max(ended, 0) + 1).join("#")
  return [before, destination.slice(before.length)]
}

export const splitMarkdownLinkSearchAndHash = (destination: string): PathAndHash => {
  const [before, hash] = splitAnchor(destination)
  return { path: before.split("?", 1)[0]!, hash }
}

const parsedUrl = (text: string): URL | null => (URL.canParse(text) ? new URL(text) : null)

/** Reads a "file:" address. The path is still percent-encoded. */
export const parseFileUrlHref = (href: string): PathAndHash | null => {
  const [before, hash] = splitAnchor(href)
  const url = parsedUrl(before.replaceAll("#", "%23"))
  if (url?.protocol !== "file:") return null
  const isElsewhere = url.hostname !== "" && url.hostname.toLowerCase() !== "localhost"
  const path = isElsewhere ? `\\\\${url.hostname}${url.pathname.replaceAll("/", "\\")}` : url.pathname
  return path === "" ? null : { path: stripSlashPrefixedWindowsDrive(path), hash }
}

/** "www.court.gov.cn" is a site, as it is in a plain text, and "www.md" a file. */
const SITE = /^www\.[^./\s]+\.[^./\s]/i

/** Adds the scheme that "//a.cn" and "www.a.cn" lack. */
const normalizeNativeMarkdownUrl = (url: string): string => {
  if (url.startsWith("//")) return `https:${url}`
  return SITE.test(url) ? `http://${url}` : url
}

/**
 * The page that an address leads to, null where it leads to none. Programs read "https://a.cn\@b.cn" in different ways, and
 * some take for an address what others refuse: what is handed to the system is the `href` of this, never what was written.
 */
export const webPage = (address: string): URL | null => {
  const url = parsedUrl(normalizeNativeMarkdownUrl(address))
  return url !== null && /^https?:$/.test(url.protocol) ? url : null
}
