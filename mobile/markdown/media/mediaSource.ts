import { isWindowsAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import {
  normalizeMarkdownLinkDestination,
  parseFileUrlHref,
  safeDecodeURIComponent,
  splitMarkdownLinkSearchAndHash,
  stripSlashPrefixedWindowsDrive,
  webPage
} from "../links/destinations"
import { splitFilePathPosition } from "../links/filePaths"
import { mediaMimeTypeFromExtension } from "../links/mediaTypes"
import {
  mediaFileReference,
  type MediaReference,
  mediaReferenceFileName,
  mediaUrlReference
} from "./mediaReference"

/** Where a picture in a text comes from. */
export type MarkdownImageSourceClass =
  | { readonly _tag: "Blocked" }
  | { readonly _tag: "Direct"; readonly uri: string }
  /** A file on the computer. */
  | { readonly _tag: "WorkspaceFile"; readonly path: string }

const BLOCKED: MarkdownImageSourceClass = { _tag: "Blocked" }

const decodedPath = (path: string) => stripSlashPrefixedWindowsDrive(safeDecodeURIComponent(path))

const joined = (root: string, path: string) => {
  const separator = isWindowsAbsolutePath(root) ? "\\" : "/"
  return root.replace(/[\\/]+$/, "") + separator + path.replace(/^[\\/]+/, "").replace(/[\\/]/g, separator)
}

/** The file at a path, which is absolute or begins in the folder that the agent works in. */
const fileAt = (path: string, root: string | null | undefined): MarkdownImageSourceClass => {
  if (path.startsWith("/") || isWindowsAbsolutePath(path)) return { _tag: "WorkspaceFile", path }
  // Only the computer knows whose home "~" is.
  if (path === "" || /^(?:[a-z][a-z\d+.-]*:|~[\\/])/i.test(path) || !root) return BLOCKED
  return { _tag: "WorkspaceFile", path: joined(root, path) }
}

/** Tells where a picture comes from. `root` is the folder that the agent works in. */
export const classifyMarkdownImageSource = (
  destination: string | undefined,
  root?: string | null
): MarkdownImageSourceClass => {
  const written = normalizeMarkdownLinkDestination(destination ?? "")
  if (written === "" || /^[#?]/.test(written)) return BLOCKED
  if (/^(?:data|blob):/i.test(written)) return { _tag: "Direct", uri: written }
  if (/^(?:https?:|\/\/)/i.test(written)) {
    const page = webPage(written)
    return page === null ? BLOCKED : { _tag: "Direct", uri: page.href }
  }
  if (/^file:/i.test(written)) {
    const file = parseFileUrlHref(written)
    return file === null ? BLOCKED : { _tag: "WorkspaceFile", path: decodedPath(file.path) }
  }
  return fileAt(decodedPath(splitMarkdownLinkSearchAndHash(written).path), root)
}

/** A file that a text names. */
export interface MarkdownFileSource {
  readonly kind: "image" | "video" | "file"
  /** Empty where only the computer can tell. */
  readonly mimeType: string
  readonly name: string
  readonly reference: MediaReference | undefined
  readonly source: Exclude<MarkdownImageSourceClass, { readonly _tag: "Blocked" }>
  /** True if the text names only the file's place in the folder that the agent works in. */
  readonly isRelative?: boolean
  /** The second of a video at which the text wants it to begin. */
  readonly startsAt?: number
}

/** A picture or a video that a text names. */
export interface MarkdownMediaSource extends MarkdownFileSource {
  readonly kind: "image" | "video"
}

const DATA_TYPE = /^data:((?:image|video)\/[\w.+-]+)/i

const typeOf = (name: string, uri: string) =>
  DATA_TYPE.exec(uri)?.[1]?.toLowerCase() ?? mediaMimeTypeFromExtension(/\.[^.]*$/.exec(name)?.[0] ?? "")

/** "#t=90" and "#t=1:30,2:00", as addresses name a part of a film. */
const beginningOf = (destination: string): number => {
  const { hash } = splitMarkdownLinkSearchAndHash(normalizeMarkdownLinkDestination(destination))
  const time = /[#&]t=(?:npt:)?((?:\d+:){0,2}\d+(?:\.\d+)?)/.exec(hash)?.[1] ?? "0"
  return time.split(":").reduce((sum, part) => sum * 60 + Number(part), 0)
}

const KIND_NAMES = { image: "图片", video: "视频", file: "文件" }

interface MarkdownFileOptions {
  /** True if the text shows the file as a picture, whatever its name says. */
  readonly imageEmbed?: boolean
  /** True if the destination is a plain path, and not written as in an address. */
  readonly isPath?: boolean
  readonly workspaceRoot?: string | null
}

/** The file to which a destination leads. Null if it leads to none that this phone could ask for. */
export const resolveFileSource = (
  destination: string,
  { imageEmbed = false, isPath = false, workspaceRoot }: MarkdownFileOptions
): MarkdownFileSource | null => {
  const findIn = (root: string | null | undefined) =>
    isPath ? fileAt(destination, root) : classifyMarkdownImageSource(destination, root)
  const found = findIn(workspaceRoot)
  if (found._tag === "Blocked") return null
  const source =
    found._tag === "Direct" || isPath ? found : { ...found, path: splitFilePathPosition(found.path).path }
  const uri = source._tag === "Direct" ? source.uri : ""
  const reference =
    source._tag === "Direct" ? mediaUrlReference(uri) : mediaFileReference(source.path, workspaceRoot)
  const name = reference === undefined ? "" : mediaReferenceFileName(reference)
  const mimeType = typeOf(name, uri) ?? (imageEmbed ? "image/*" : "")
  const kind = mimeType === "" ? "file" : mimeType.startsWith("video/") ? "video" : "image"
  const startsAt = kind === "video" && !isPath ? beginningOf(destination) : 0
  return {
    kind,
    mimeType,
    name: name || KIND_NAMES[kind],
    reference,
    source,
    ...(findIn(null)._tag === "Blocked" && { isRelative: true }),
    ...(startsAt > 0 && { startsAt })
  }
}

const isMedia = (file: MarkdownFileSource): file is MarkdownMediaSource => file.kind !== "file"

/** The picture or video to which a destination leads. Null if it leads to neither. */
export const resolveMediaSource = (
  destination: string,
  options: MarkdownFileOptions
): MarkdownMediaSource | null => {
  const file = resolveFileSource(destination, options)
  return file !== null && isMedia(file) ? file : null
}

/** "\\server\scans", and all that Windows takes for the same. */
const SERVER = /^[\\/]{2,}([^\\/]+)/

/**
 * The site, other machine or folder outside the case from which a file would be loaded. It then waits for a press, as the text
 * may name it only to learn who reads it, or to send off what stands in its address. Null for a file that shows by itself.
 */
export const foreignPlace = (reference: MediaReference | undefined): string | null => {
  if (reference === undefined) return null
  if (reference.kind === "url") return new URL(reference.url).hostname
  if (reference.relativePath !== undefined) return null
  return SERVER.exec(reference.path)?.[1] ?? "案件以外的文件夹"
}
