import { makeTurns } from "@quarnix/shared/turns"
import type { FilePath } from "../../../platform/storage/files/filePath"
import type { ComputerFile } from "../computerFile"
import { knownThumbnail, localCopy, type Road } from "../localCopy"

/** Writes the thumbnail. One that cannot be made now is tried again when somebody wants to see it. */
export type MakeThumbnail = (thumbnail: FilePath) => Promise<void>

const inTurn = makeTurns()

/**
 * A thumbnail of a computer's file, as a file on this phone, or null if there can be none. They are made one at a time, as
 * each takes much memory for a moment, and not if `signal` is aborted before their turn.
 */
export const loadThumbnail = async (
  file: ComputerFile,
  make: MakeThumbnail,
  version: Road["version"],
  signal: AbortSignal
): Promise<FilePath | null> => {
  const known = await knownThumbnail(file)
  if (known !== null) return known
  const road: Road = {
    version,
    bring: async (thumbnail) => {
      await make(thumbnail)
      return "image/jpeg"
    }
  }
  return inTurn(async () => (signal.aborted ? null : localCopy(file, road, "thumbnail"))).catch(() => null)
}
