// What stands behind a link or picture in a text, before anybody knows whether it names a page or a file.

export const normalizeMarkdownLinkDestination = (destination: string): string =>
  destination.trim().replace(/^<([^]*)>$/, "$1")

/** All of the text or nothing: half of a name would be another name. */
export const safeDecodeURIComponent = (text: string): string => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** "/C:/案件" is how addresses write "C:/案件". */
export const stripSlashPrefixedWindowsDrive = (path: string): string =>
  path.replace(/^\/(?=[a-z]:[\\/])/i, "")

export interface PathAndHash {
  readonly path: string
  /** With its "#", or empty. */
  readonly hash: string
}

export const splitMarkdownLinkSearchAndHash = (destination: string): PathAndHash => {
  const at = destination.indexOf("#")
  const path = at < 0 ? destination : destination.slice(0, at)
  return { path: path.split("?", 1)[0]!, hash: at < 0 ? "" : destination.slice(at) }
}

export const parsedUrl = (text: string): URL | null => (URL.canParse(text) ? new URL(text) : null)

/** The path is still written as in an address. */
export const parseFileUrlHref = (href: string): PathAndHash | null => {
  const url = parsedUrl(href)
  if (url?.protocol !== "file:") return null
  const isElsewhere = url.hostname !== "" && url.hostname.toLowerCase() !== "localhost"
  const path = isElsewhere ? `\\\\${url.hostname}${url.pathname.replaceAll("/", "\\")}` : url.pathname
  return path === "" ? null : { path: stripSlashPrefixedWindowsDrive(path), hash: url.hash }
}

/** Addresses without a scheme took that of the page that they stood on. */
export const normalizeNativeMarkdownUrl = (url: string): string =>
  url.startsWith("//") ? `https:${url}` : url
