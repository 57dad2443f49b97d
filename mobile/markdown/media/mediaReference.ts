import { splitAbsolutePath } from "@quarnix/client-runtime/state/projects/projectPaths"
import { safeDecodeURIComponent, webPage } from "../links/destinations"
import { fileBasename } from "../links/filePaths"

/** Where a picture, video or file lies. Its name, and the path or address that the user can copy, come from this. */
export type MediaReference =
  | { readonly kind: "file"; readonly path: string; readonly relativePath?: string }
  | { readonly kind: "url"; readonly url: string }

const folded = (segments: ReadonlyArray<string>): ReadonlyArray<string> => {
  const kept: Array<string> = []
  for (const segment of segments) {
    if (segment === "..") kept.pop()
    else if (segment !== ".") kept.push(segment)
  }
  return kept
}

/** For a file in the folder that the agent works in: its path in there, and its whole path as the computer lists it. */
const placeInWorkspace = (path: string, root: string | null | undefined) => {
  const file = splitAbsolutePath(path)
  const folder = splitAbsolutePath(root ?? "")
  if (file === null || folder === null || file.separator !== folder.separator) return undefined
  // On Windows, upper and lower case are the same in paths.
  const written = (text: string) => (file.separator === "\\" ? text.toLowerCase() : text)
  const inside = folded(file.segments)
  const outside = folded(folder.segments)
  const isWithin =
    written(file.root) === written(folder.root) &&
    inside.length > outside.length &&
    outside.every((segment, index) => written(segment) === written(inside[index]!))
  if (!isWithin) return undefined
  const below = inside.slice(outside.length)
  return {
    path: folder.root + [...outside, ...below].join(folder.separator),
    relativePath: below.join("/")
  }
}

export const mediaFileReference = (path: string, root?: string | null): MediaReference => ({
  kind: "file",
  path,
  ...placeInWorkspace(path, root)
})

export const mediaUrlReference = (url: string): MediaReference | undefined =>
  webPage(url) === null ? undefined : { kind: "url", url }

/** The file's name, or an empty text for an address that ends without one. */
export const mediaReferenceFileName = (reference: MediaReference): string => {
  if (reference.kind === "file") return fileBasename(reference.path)
  return safeDecodeURIComponent(webPage(reference.url)?.pathname.split("/").at(-1) ?? "")
}
