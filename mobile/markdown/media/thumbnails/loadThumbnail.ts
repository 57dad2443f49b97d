import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { makeTurns } from "@quarnix/shared/turns"
import type { FilePath } from "../../../platform/storage/files/filePath"
import type { ComputerFile } from "../computerFile"
import { knownThumbnail, localCopy, type Road } from "../localCopy"

/** Writes the thumbnail. If it rejects, it is called again the next time that somebody wants to see the thumbnail. */
export type MakeThumbnail = (thumbnail: FilePath) => Promise<void>

type Turns = ReturnType<typeof makeTurns>

/** Runs one piece of work after another, as each takes much memory for a moment. */
export const drawInTurn: Turns = makeTurns()

/** Each computer has its own queue: if it falls asleep before it has sent a film's beginning, those of others still come. */
const turns = new Map<EnvironmentId, Turns>()

/**
 * A thumbnail of a computer's file, as a file on this phone, or null if there can be none. Those of a computer are made one at a
 * time, and not if `signal` is aborted before their turn.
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
  const inTurn = turns.get(file.environmentId) ?? makeTurns()
  turns.set(file.environmentId, inTurn)
  return inTurn(async () => (signal.aborted ? null : localCopy(file, road, "thumbnail"))).catch(() => null)
}
