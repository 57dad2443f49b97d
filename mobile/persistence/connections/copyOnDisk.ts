import { logFailure } from "@quarnix/shared/logFailure"
import { makeTurns } from "@quarnix/shared/turns"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"

// Copies of what is in the keystore, without anything secret. On a new phone to which a lawyer has moved everything else, the keystore
// is empty.

const inTurn = makeTurns()

/** Writes a copy if it has changed. Never rejects: where the disk is full, the next start tries again. */
export const keepCopyOnDisk = (copy: FilePath, text: string): Promise<void> =>
  inTurn(async () => {
    if ((await files.readText(copy)) !== text) await files.write(copy, text)
  }).catch((error: unknown) => logFailure(`Could not keep ${copy}`, error))

/** A file that cannot be read for so long never will be, for instance because the disk is broken. */
const BROKEN_AFTER_MS = 10_000

/** When each copy could first not be read, in milliseconds since the epoch. */
const failingSince = new Map<FilePath, number>()

/**
 * Null if there is no copy. Fails while the copy cannot be read: what is only missing for a moment would be lost for good. But a
 * broken copy counts as an empty one, because the lawyer could otherwise never use the app again.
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
