import { fileNames } from "../../platform/storage/files/filePath"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { textVersion } from "../papers/textVersion"

/** What the lawyer has read of a paper: its text on the page, or a file, such as a picture or a contract in another app. */
export type ReadVersion = string | LocalCaseFile

/** The version is part of the file's name. The same version may lie in the phone's cache or outside of it. */
const versionOf = (read: ReadVersion) => (typeof read === "string" ? read : fileNames(read.path).at(-1))

export const isSameVersion = (a: ReadVersion, b: ReadVersion): boolean => versionOf(a) === versionOf(b)

/**
 * Whether the newest file of a paper is of another version than the lawyer has read. Null if it is the same. A document is compared by
 * the text that it was made from, because it may differ each time. If the text has not come in time, nobody knows.
 */
export const changeSince = async (
  read: ReadVersion,
  newest: LocalCaseFile
): Promise<"changed" | "perhaps changed" | null> => {
  if (typeof read !== "string") return isSameVersion(newest, read) ? null : "changed"
  if (newest.textVersion === undefined) return "perhaps changed"
  return newest.textVersion === (await textVersion(read)) ? null : "changed"
}
