import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import { makeTurns } from "@quarnix/shared/turns"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { SecureStorage } from "../../platform/storage/secrets/secureStorage"

// Each computer seals what it publishes with a key of its own. The phone asks for it once, and keeps it where no other
// program can read it.

const KEY = "veskora.offline-sync.keys.v1"

const isValidSyncKey = (text: string): boolean => {
  try {
    return text.length >= 40 && base64UrlToBytes(text, KEY_BYTES).length === KEY_BYTES
  } catch {
    return false
  }
}

const OfflineSyncKey = Schema.Struct({
  environmentId: Schema.String,
  /** The id of the computer's mailbox. */
  did: Schema.String,
  /** The computer's key, in base64url. */
  syncKey: Schema.String.check(Schema.makeFilter((key) => isValidSyncKey(key) || "a key of 32 bytes")),
  savedAt: Schema.String,
  /** True if a record of that computer could not be opened with this key. The computer may have a new one. */
  isDoubted: Schema.optionalKey(Schema.Boolean)
})
export type OfflineSyncKey = typeof OfflineSyncKey.Type

export type SyncKeys = ReadonlyArray<OfflineSyncKey>

const Stored = Schema.fromJsonString(Schema.Array(Schema.Unknown))

const decode = (text: string | null): SyncKeys => {
  const entries = Option.getOrElse(Schema.decodeUnknownOption(Stored)(text), () => [])
  const keys = entries.flatMap((entry) => Option.toArray(Schema.decodeUnknownOption(OfflineSyncKey)(entry)))
  return [...new Map(keys.map((key) => [key.did, key])).values()]
}

export interface SyncKeyStoreOptions {
  readonly storage: SecureStorage
  /** Asks the computer for its key. Null if it gives none. */
  readonly ask: (environmentId: string) => Promise<{ readonly did: string; readonly syncKey: string } | null>
  /** Whether a computer is still among the user's. */
  readonly isPaired: (environmentId: string) => boolean
  /** The computer that was paired as the one with this mailbox. */
  readonly pairedWith: (did: string) => string | undefined
  readonly now: () => number
  readonly onChange: (keys: SyncKeys) => void
}

export const createSyncKeyStore = (options: SyncKeyStoreOptions) => {
  const { ask, isPaired, now, onChange, pairedWith, storage } = options
  const inTurn = makeTurns()
  const asking = new Map<string, Promise<OfflineSyncKey | null>>()
  let keys: SyncKeys | undefined

  /** Changes run one after another: two computers may answer at once. What could not be read is read again, not replaced. */
  const change = (next: (keys: SyncKeys) => SyncKeys): Promise<SyncKeys> =>
    inTurn(async () => {
      const before = keys ?? decode(await storage.getItem(KEY))
      const after = next(before)
      if (after !== before) await storage.setItem(KEY, JSON.stringify(after))
      if (keys !== after) {
        keys = after
        onChange(after)
      }
      return after
    })

  const load = () => change((all) => all)

  /**
   * The computer to which a mailbox belongs. If no pairing says so, it is the first one that named the mailbox, until that
   * computer is removed.
   */
  const ownerOf = (did: string, known: OfflineSyncKey | undefined): string | undefined =>
    pairedWith(did) ?? (known && isPaired(known.environmentId) ? known.environmentId : undefined)

  const save = (key: OfflineSyncKey) =>
    change((all) => {
      const known = all.find(({ did }) => did === key.did)
      if ((ownerOf(key.did, known) ?? key.environmentId) !== key.environmentId) return all
      const isSame =
        known?.syncKey === key.syncKey &&
        known.environmentId === key.environmentId &&
        known.isDoubted !== true
      if (isSame) return all
      const others = all.filter((each) => each !== known && each.environmentId !== key.environmentId)
      return [...others, key]
    })

  const request = async (environmentId: string): Promise<OfflineSyncKey | null> => {
    const known = (await load()).find((key) => key.environmentId === environmentId)
    if (known !== undefined && known.isDoubted !== true) return known
    const answer = await ask(environmentId)
    const did = answer?.did.trim() ?? ""
    if (answer === null || did === "" || !isValidSyncKey(answer.syncKey)) return null
    const key = { environmentId, did, syncKey: answer.syncKey, savedAt: new Date(now()).toISOString() }
    return (await save(key)).find(({ environmentId: owner }) => owner === environmentId) ?? null
  }

  return {
    load,

    /** Asks a connected computer for its key, unless it is known. Null when that comes to nothing; never rejects. */
    ensure: (environmentId: string): Promise<OfflineSyncKey | null> => {
      const underWay = asking.get(environmentId)
      if (underWay !== undefined) return underWay
      const asked = request(environmentId)
        .catch(() => null)
        .finally(() => asking.delete(environmentId))
      asking.set(environmentId, asked)
      return asked
    },

    /**
     * To be called with the id of a mailbox when the key does not open a record, and with that of a computer when it is paired
     * again: it may have been set up anew, with another mailbox. It is asked for its key as soon as it is connected.
     */
    doubt: (id: string) =>
      change((all) => {
        const isMeant = ({ did, environmentId }: OfflineSyncKey) => did === id || environmentId === id
        return all.some((key) => isMeant(key) && key.isDoubted !== true)
          ? all.map((key) => (isMeant(key) ? { ...key, isDoubted: true } : key))
          : all
      }),

    removeEnvironment: (environmentId: string) =>
      change((all) =>
        all.some((key) => key.environmentId === environmentId)
          ? all.filter((key) => key.environmentId !== environmentId)
          : all
      ),

    clear: () => change((all) => (all.length === 0 ? all : []))
  }
}
