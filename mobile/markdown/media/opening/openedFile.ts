import { createContext } from "react"
import { isPdfBroughtFirst } from "../../../platform/exchange/pdfReading"
import type { SanitizedRichSvg } from "../../blocks/svg/sanitizeRichSvg"
import { isPdfFile } from "../../links/isPdfFile"
import type { MarkdownFiles } from "../markdownFiles"
import { type MarkdownFileSource, resolveFileSource } from "../mediaSource"
import type { MediaActionsSource } from "../useFileShare"

/** A file that the user has opened, to look at it or to share it. */
export interface OpenedFile {
  /** "pdf" is a PDF on a web site. A PDF on a computer is a "file". */
  readonly kind: "image" | "video" | "pdf" | "file"
  readonly source: MediaActionsSource
}

/** A drawing in a reply, which is no file. */
export interface OpenedDrawing {
  readonly kind: "drawing"
  readonly drawing: SanitizedRichSvg
}

/** Opens a file or drawing. Null where there is no place to show one. */
export const OpenFileContext = createContext<((opened: OpenedFile | OpenedDrawing) => void) | null>(null)

/** Null for a computer's file in a text outside all conversations: nothing says which computer is meant. */
export const actionsSourceOf = (
  { isRelative = false, mimeType, name, reference, source, startsAt }: MarkdownFileSource,
  files: MarkdownFiles | null
): MediaActionsSource | null => {
  const file = { name, mimeType, reference, startsAt }
  if (source._tag === "Direct") return { ...file, uri: source.uri }
  if (files === null) return null
  const { environmentId, mentionedIn, orIn, threadId, workspaceRoot } = files
  const relativePath = reference?.kind === "file" ? reference.relativePath : undefined
  const placeIn = (cwd: string | null | undefined) =>
    relativePath === undefined || !cwd ? undefined : { cwd, relativePath }
  return {
    ...file,
    environmentId,
    resource: { _tag: "media-file", threadId, path: source.path },
    mentionedIn,
    inFolder: placeIn(workspaceRoot),
    namesake: isRelative ? placeIn(orIn) : undefined
  }
}

const openedFile = (file: MarkdownFileSource | null, files: MarkdownFiles | null): OpenedFile | null => {
  const source = file && actionsSourceOf(file, files)
  return source && { kind: file.kind, source }
}

/** The file that a link of a text leads to. */
export const linkedFile = (href: string, files: MarkdownFiles | null): OpenedFile | null =>
  openedFile(resolveFileSource(href, files ?? {}), files)

/** The file at a path of the computer, under the name that people know it by. */
export const namedFile = (path: string, name: string, files: MarkdownFiles): OpenedFile | null => {
  const file = resolveFileSource(path, { ...files, isPath: true })
  return openedFile(file && { ...file, name }, files)
}

/** The picture, video or PDF behind a web link, if the app can show it. Null for a page, which opens in the browser. */
export const linkedInNet = (href: string): OpenedFile | null => {
  const file = resolveFileSource(href, {})
  const source = file && actionsSourceOf(file, null)
  if (source === null || !("uri" in source)) return null
  if (file!.kind !== "file") return { kind: file!.kind, source }
  return isPdfBroughtFirst && isPdfFile(source) ? { kind: "pdf", source } : null
}
