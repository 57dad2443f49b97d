import type { MobileSyncRecord } from "@quarnix/contracts/account/mailbox"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { OFFLINE_SYNC_ALG, openSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import * as Effect from "effect/Effect"
import { type News, saveNews } from "../../connection/storedAnswer"
import { cipher } from "../../platform/device/cipher"
import { letScreenDraw } from "../../platform/screen/letScreenDraw"
import { momentOfRecord } from "../decisions"
import type { SyncKeys } from "../keys/syncKeyStore"
import { type SyncedCollection, syncedCollection } from "./syncedRecords"

/** "office:case-3" is the item "case-3" of the mailbox "office". Null for an id of another form. */
const namesOf = (id: string): readonly [did: string, suffix: string] | null => {
  const colon = id.indexOf(":")
  return colon <= 0 || colon === id.length - 1 ? null : [id.slice(0, colon), id.slice(colon + 1)]
}

/**
 * - applied: it is news, and is shown now
 * - skipped: there is no use for it here
 * - missing_key: it can be read once its computer has been asked for the key
 * - sealed: the key that is known does not open it
 */
export type AppliedRecord = "applied" | "skipped" | "missing_key" | "sealed"

interface Keyring {
  readonly keys: SyncKeys
  readonly isPaired: (environmentId: string) => boolean
}

/** Keys as bytes. They are decoded once for many records, because what is derived from a key is cached by its array of bytes. */
type DecodedKeys = ReadonlyArray<
  Omit<SyncKeys[number], "syncKey"> & { readonly syncKey: ReturnType<typeof base64UrlToBytes> }
>

interface OpenedRecord {
  readonly environmentId: EnvironmentId
  readonly collection: SyncedCollection
  readonly suffix: string
  readonly plaintext: string
  readonly updatedAt: string
}

const openRecord = async (
  { alg, ciphertext, collection: name, deletedAt, id, updatedAt }: MobileSyncRecord,
  isPaired: Keyring["isPaired"],
  keys: DecodedKeys
): Promise<Exclude<AppliedRecord, "applied"> | OpenedRecord> => {
  const [names, collection] = [namesOf(id), syncedCollection(name)]
  if (deletedAt != null || alg !== OFFLINE_SYNC_ALG || names === null || collection === undefined)
    return "skipped"
  const [did, suffix] = names
  const key = keys.find((each) => each.did === did)
  if (key === undefined) return "missing_key"
  // Records of a removed computer must not bring it back.
  if (!isPaired(key.environmentId)) return "skipped"
  try {
    const { syncKey } = key
    const plaintext = await openSyncRecord({ cipher, collection: name, id, ciphertext, syncKey })
    return { environmentId: EnvironmentId.make(key.environmentId), collection, suffix, plaintext, updatedAt }
  } catch {
    return "sealed"
  }
}

/** When a record was made. The sealed time comes first: a mailbox could call an old record new, but cannot change that. */
const madeAt =
  ({ environmentId, updatedAt }: OpenedRecord) =>
  (sealed = "") => {
    const fetchedAt = Number.isNaN(Date.parse(sealed)) ? updatedAt : sealed
    return { fetchedAt, askedAt: momentOfRecord(environmentId, fetchedAt) }
  }

const newsOf = (record: OpenedRecord) =>
  Effect.try({ try: () => JSON.parse(record.plaintext) as unknown, catch: () => "no JSON" }).pipe(
    Effect.flatMap((value) =>
      record.collection.newsOf(record.environmentId, record.suffix, value, madeAt(record))
    ),
    Effect.orElseSucceed(() => null)
  )

/**
 * Opens sealed records and stores them as the latest answers of their computers. Says what became of each. Fails if the disk
 * does not take them: they must then be fetched again, because their computer may sleep for long.
 */
export const applyMobileSyncRecords = Effect.fn("applyMobileSyncRecords")(function* (
  records: ReadonlyArray<MobileSyncRecord>,
  { isPaired, keys }: Keyring
) {
  const decoded = keys.map((key) => ({ ...key, syncKey: base64UrlToBytes(key.syncKey) }))
  const opened: Array<Awaited<ReturnType<typeof openRecord>>> = []
  for (const record of records) {
    opened.push(yield* Effect.promise(() => openRecord(record, isPaired, decoded)))
    yield* Effect.promise(letScreenDraw)
  }
  // The records are compared with the stored answers only now, because the computer itself may have answered meanwhile.
  const news = new Map<EnvironmentId, Map<number, News>>()
  for (const [index, record] of opened.entries()) {
    if (typeof record === "string") continue
    const found = yield* newsOf(record)
    const ofComputer = news.get(record.environmentId) ?? new Map<number, News>()
    if (found !== null) news.set(record.environmentId, ofComputer.set(index, found))
  }
  const applied = new Set<number>()
  for (const [environmentId, ofComputer] of news) {
    yield* saveNews(environmentId, [...ofComputer.values()])
    for (const index of ofComputer.keys()) applied.add(index)
  }
  return opened.map((record, index): AppliedRecord => {
    if (typeof record === "string") return record
    return applied.has(index) ? "applied" : "skipped"
  })
})
