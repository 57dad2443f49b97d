import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"

/** A file that cannot be read for so long never will be, for instance because the disk is broken. */
const BROKEN_AFTER_MS = 10_000

/** When each copy could first not be read, in milliseconds since the epoch. */
const failingSince = new Map<FilePath, number>()

/**
 * Reads a copy of what is in the keystore, which is empty on a new phone. Null if there is no copy. Fails while the copy cannot be
 * read: what is only missing for a moment would be lost for good. But a broken copy counts as an empty one, because the lawyer
 * could otherwise never use the app again.
 */
export const readCopyOnDisk = (copy: FilePath) =>
  Effect.tryPromise(() => files.readText(copy)).pipe(
    Effect.tap(() => Effect.sync(() => failingSince.delete(copy))),
    Effect.catch(
      Effect.fnUntraced(function* (error) {
        const now = yield* Clock.currentTimeMillis
        const since = failingSince.get(copy) ?? now
        failingSince.set(copy, since)
        return now - since < BROKEN_AFTER_MS ? yield* Effect.fail(error) : ""
      })
    )
  )
