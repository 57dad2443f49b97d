import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { FilePath } from "../../platform/storage/files/filePath"
import { videoMimeType } from "../links/mediaTypes"
import { bringerOf, bringFrom, type ComputerFile, versionOf } from "./computerFile"
import { lastCopy, localCopy } from "./localCopy"
import type { MediaActionsSource } from "./useFileShare"

/** A copy on this phone, or an address of the computer. */
export interface FoundFile {
  readonly copy: FilePath | null
  readonly address: string | null
  /** False where the file should be looked for again when the connection changes, as this is an earlier copy or none. */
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
  const road = { bring, version: () => versionOf(file, capabilities) }
  try {
    return { copy: await localCopy(file, road), address: null, isCurrent: true }
  } catch (error) {
    if (address === null) throw error
    // A full phone has no room for a copy.
    return { copy: null, address, isCurrent: false }
  }
}
