import { fileNames } from "../../platform/storage/files/filePath"
import type { LocalCaseFile } from "../cache/caseFileCache"

/** The version is part of the file's name. The same version may lie in the phone's cache or outside of it. */
const versionOf = ({ path }: LocalCaseFile) => fileNames(path).at(-1)

/** What the lawyer has read of a paper. */
export interface ReadVersion {
  /** The text that stood on the page. Null if there was none. */
  readonly contents: string | null
  /** The files that she has seen on the page or in another app. */
  readonly files: ReadonlyArray<LocalCaseFile>
}

/**
 * Whether the newest version of a paper is another one than the lawyer has read. A text tells that best, because a document that is
 * made from it may differ each time. If the text was missing then or is now, the files are compared.
 */
export const isUnread = (
  newest: { readonly contents: string | null; readonly file: LocalCaseFile },
  read: ReadVersion
): boolean =>
  newest.contents !== null && read.contents !== null
    ? newest.contents !== read.contents
    : read.files.length > 0 && !read.files.map(versionOf).includes(versionOf(newest.file))
