import { fileNames } from "../../platform/storage/files/filePath"
import type { LocalCaseFile } from "../cache/caseFileCache"
import type { KeptForm } from "../papers/paper"

/** The version is part of the file's name. The same version may lie in the phone's cache or outside of it. */
const versionOf = ({ path }: LocalCaseFile) => fileNames(path).at(-1)

/**
 * Whether the newest version of a paper is another one than the lawyer has read. A text tells that best, because a document that is
 * made from it may differ each time. If the text was missing then or is now, the files are compared.
 */
export const isUnread = (
  newest: { readonly text: Pick<KeptForm, "textVersion"> | null; readonly file: LocalCaseFile },
  read: {
    readonly text: Pick<KeptForm, "textVersion"> | null
    /** The files that she has seen. Nothing is known of a file that is null. */
    readonly files: ReadonlyArray<LocalCaseFile | null>
  }
): boolean => {
  if (newest.text !== null && read.text !== null) return newest.text.textVersion !== read.text.textVersion
  const seen = read.files.filter((file) => file !== null).map(versionOf)
  return seen.length > 0 && !seen.includes(versionOf(newest.file))
}
