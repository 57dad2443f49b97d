import { expand, extract } from "@noble/hashes/hkdf.js"
import { sha256 } from "@noble/hashes/sha2.js"
import { base64UrlToBytes, bytesToBase64Url } from "./base64Url.ts"
import { type Cipher, type CipherKey, KEY_BYTES, NONCE_BYTES, TAG_BYTES } from "./cipher.ts"
import { labelled } from "./labelled.ts"

// What a computer publishes for the time in which it sleeps. Each record has a key of its own, made from the computer's
// and from the record's name, so that no record can stand in for another.

export const OFFLINE_SYNC_ALG = "aes-256-gcm-v1"

const SALT = new TextEncoder().encode("veskora-offline-sync-v01")

const VERSION = 1

interface SyncRecordName {
  readonly collection: string
  readonly id: string
}

/** By sync key, the value from which the keys of all records are derived. Kept, because deriving it takes time. */
const origins = new WeakMap<Uint8Array, Uint8Array>()

const recordKey = async (cipher: Cipher, syncKey: Uint8Array, bound: Uint8Array): Promise<CipherKey> => {
  if (syncKey.length !== KEY_BYTES) throw new Error("Offline sync key must be 32 bytes.")
  const origin = origins.get(syncKey) ?? extract(sha256, syncKey, SALT)
  origins.set(syncKey, origin)
  return cipher(expand(sha256, origin, bound, KEY_BYTES))
}

export const sealSyncRecord = async ({
  cipher,
  collection,
  id,
  nonce,
  plaintext,
  syncKey
}: SyncRecordName & {
  readonly cipher: Cipher
  readonly syncKey: Uint8Array
  readonly plaintext: string
  /** 12 random bytes. */
  readonly nonce: Uint8Array
}): Promise<string> => {
  const bound = labelled(collection, id)
  const key = await recordKey(cipher, syncKey, bound)
  const sealed = await key.seal(nonce, new TextEncoder().encode(plaintext), bound)
  const bytes = new Uint8Array(1 + sealed.length)
  bytes[0] = VERSION
  bytes.set(sealed, 1)
  return bytesToBase64Url(bytes)
}

/** Rejects what was sealed under another name, or with another computer's key. */
export const openSyncRecord = async ({
  cipher,
  ciphertext,
  collection,
  id,
  syncKey
}: SyncRecordName & {
  readonly cipher: Cipher
  readonly syncKey: Uint8Array
  readonly ciphertext: string
}): Promise<string> => {
  const bytes = base64UrlToBytes(ciphertext)
  if (bytes.length < 1 + NONCE_BYTES + TAG_BYTES || bytes[0] !== VERSION) {
    throw new Error("Offline sync record payload is invalid.")
  }
  const bound = labelled(collection, id)
  const key = await recordKey(cipher, syncKey, bound)
  const plaintext = await key.open(bytes.subarray(1), bound)
  return new TextDecoder("utf-8", { fatal: true }).decode(plaintext)
}
