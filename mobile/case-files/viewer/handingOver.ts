import { caseFileNameToGive } from "../../docket/caseFileExtension"
import { shareMediaFile } from "../../markdown/media/shareMediaFile"
import { saveFile } from "../../platform/exchange/saving"
import { files } from "../../platform/storage/files/files"
import type { LocalCaseFile } from "../cache/caseFileCache"

/** Shares the file under the name that the user knows, and not under that of the cache. */
export const shareCaseFile = (
  { mimeType, name, path }: LocalCaseFile,
  signal: AbortSignal,
  isToBeRead = false
): Promise<void> =>
  shareMediaFile({
    name,
    mimeType,
    signal,
    isToBeRead,
    bring: async (copy) => {
      await files.copy(path, copy)
      return mimeType
    }
  })

/** Where the system offers no folder to save in, the file can still be shared. */
export const saveFileToDevice = async (
  file: LocalCaseFile,
  signal: AbortSignal
): Promise<"saved" | "shared" | "cancelled"> => {
  const outcome = await saveFile({ ...file, name: caseFileNameToGive(file.name) }, signal)
  if (outcome !== "unavailable") return outcome
  if (signal.aborted) return "cancelled"
  await shareCaseFile(file, signal)
  return "shared"
}
