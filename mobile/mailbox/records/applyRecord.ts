import type { MobileSyncRecord } from "@quarnix/contracts/account/mailbox"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { OFFLINE_SYNC_ALG, openSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import * as Effect from "effect/Effect"
import { cipher } from "../../platform/device/cipher"
import { momentOfRecord } from "../decisions"
import type { SyncKeys } from "../keys/syncKeyStore"
import { syncedCollection } from "./syncedRecords"

/** The mailbox of a computer, and the name of the item. Null for what is no such name. */
const namesOf = (id: string): readonly [did: string, suffix: string] | null => {
  const colon = id.indexOf(":")
  return colon <= 0 || colon === id.length - 1 ? null : [id.slice(0, colon), id.slice(colon + 1)]
}

/**
 * - applied: it is news, and whoever looks sees it
 * - skipped: there is no use for it here
 * - missing_key: it can be read once its computer has been asked for the key
 * - sealed: the key that is known does not open it
 */
export type AppliedRecord = "applied" | "skipped" | "missing_key" | "sealed"

/** Puts one sealed record where the screens look for what their computers said last. */
export const applyMobileSyncRecord = Effect.fn("applyMobileSyncRecord")(function* (
  { alg, ciphertext, collection, deletedAt, id, updatedAt }: MobileSyncRecord,
  { isPaired, keys }: { readonly keys: SyncKeys; readonly isPaired: (environmentId: string) => boolean }
) {
  const [names, into] = [namesOf(id), syncedCollection(collection)]
  if (deletedAt != null || alg !== OFFLINE_SYNC_ALG || names === null || into === undefined) return "skipped"
  const [did, suffix] = names
  const key = keys.find((each) => each.did === did)
  if (key === undefined) return "missing_key"
  // A computer that was removed stays away.
  if (!isPaired(key.environmentId)) return "skipped"
  const opened = yield* Effect.result(
    Effect.tryPromise(() =>
      openSyncRecord({ cipher, collection, id, ciphertext, syncKey: base64UrlToBytes(key.syncKey) })
    )
  )
  if (opened._tag === "Failure") return "sealed"
  return yield* Effect.try({ try: () => JSON.parse(opened.success) as unknown, catch: () => "no JSON" }).pipe(
    Effect.flatMap((value) => {
      const made = { fetchedAt: updatedAt, askedAt: momentOfRecord(key.environmentId, updatedAt) }
      return into.store(EnvironmentId.make(key.environmentId), suffix, value, made)
    }),
    Effect.map((isNews) => (isNews ? "applied" : "skipped")),
    Effect.orElseSucceed(() => "skipped" as const)
  )
})
