import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { FilePath } from "../../platform/storage/files/filePath"
import { videoMimeType } from "../links/mediaTypes"
import { bringerOf, bringFrom, type ComputerFile, versionOf } from "./computerFile"
import { lastCopy, localCopy } from "./localCopy"
import type { MediaActionsSource } from "./useFileShare"

/** A copy on this phone, or the address at which the computer plays a film. */
export interface FoundFile {
  readonly copy: FilePath | null
  readonly address: string | null
  /** False for an earlier copy, while the computer cannot be asked for the file as it is now. */
  readonly isCurrent: boolean
}

interface Surroundings {
  readonly isConnected: boolean
  readonly capabilities: ExecutionEnvironmentCapabilities | undefined
  /** Where a computer in the same network serves the file. It may have no address for one outside of the present case. */
  readonly address: string | null
}

/**
 * Finds a file for a view that shows it. Pictures are copied to this phone first. So are films over the relay; a computer in
 * the same network plays them itself. Null if the phone cannot have the file.
 */
export const findFile = async (
  file: MediaActionsSource & ComputerFile,
  { address, capabilities, isConnected }: Surroundings
): Promise<FoundFile | null> => {
  if (!isConnected) {
    const copy = await lastCopy(file)
    return copy && { copy, address: null, isCurrent: false }
  }
  if (address !== null && videoMimeType(file) !== null) return { copy: null, address, isCurrent: true }
  const bring = address === null ? bringerOf(file, capabilities) : bringFrom(async () => address)
  if (bring === null) return null
  const copy = await localCopy(file, { bring, version: () => versionOf(file, capabilities) })
  return { copy, address: null, isCurrent: true }
}
