import { makeTurns } from "@quarnix/shared/turns"
import type { FilePath } from "../../../platform/storage/files/filePath"
import type { ComputerFile } from "../computerFile"
import { knownThumbnail, localCopy, type Road } from "../localCopy"

/** Writes the thumbnail. One that cannot be made now is tried again when somebody wants to see it. */
export type MakeThumbnail = (thumbnail: FilePath) => Promise<void>

const inTurn = makeTurns()

/** A film of a case may have changed since the app was last started. An attachment never changes. */
const startedAt = `${Date.now()}`
const versionOf = ({ resource }: ComputerFile) => (resource._tag === "attachment" ? "" : startedAt)

/**
 * A thumbnail of a computer's file, as a file on this phone, or null if there can be none. They are made one at a time, as
 * each takes much memory for a moment, and not if `signal` is aborted before their turn.
 */
export const loadThumbnail = async (
  file: ComputerFile,
  make: MakeThumbnail,
  signal: AbortSignal
): Promise<FilePath | null> => {
  const known = await knownThumbnail(file)
  if (known !== null) return known
  const road: Road = {
    version: async () => versionOf(file),
    bring: async (thumbnail) => {
      await make(thumbnail)
      return "image/jpeg"
    }
  }
  return inTurn(async () => (signal.aborted ? null : localCopy(file, road, "thumbnail"))).catch(() => null)
}
