import { loadOnce } from "@quarnix/shared/loadOnce"
import { makeTurns } from "@quarnix/shared/turns"
import { checkSecureKey } from "./secureKey"
import type { SecureStorage } from "./secureStorage"

/**
 * A browser has no keystore. The values are sealed with a key that the browser keeps but never hands out, so
 * that a copy of the profile's database files does not read them.
 */
const SEALED = "sealed"
const KEYS = "keys"
const KEY_ID = "sealing"
const NONCE_BYTES = 12

interface Sealed {
  readonly nonce: Uint8Array<ArrayBuffer>
  readonly text: ArrayBuffer
}

const settled = <A>(request: IDBRequest<A>): Promise<A> =>
  new Promise((resolve, reject) => {
    request.addEventListener("success", () => resolve(request.result))
    request.addEventListener("error", () => reject(request.error))
  })

const openStore = (): Promise<IDBDatabase> => {
  const request = indexedDB.open("veskora-secure", 1)
  request.addEventListener("upgradeneeded", () => {
    request.result.createObjectStore(SEALED)
    request.result.createObjectStore(KEYS)
  })
  return settled(request)
}

/** Resolves once the change is on disk, not when it is merely accepted. */
const change = (database: IDBDatabase, apply: (sealed: IDBObjectStore) => void): Promise<void> =>
  new Promise((resolve, reject) => {
    const transaction = database.transaction(SEALED, "readwrite", { durability: "strict" })
    transaction.addEventListener("complete", () => resolve())
    transaction.addEventListener("abort", () => reject(transaction.error))
    apply(transaction.objectStore(SEALED))
  })

const sealingKey = async (database: IDBDatabase): Promise<CryptoKey> => {
  const keys = () => database.transaction(KEYS, "readwrite").objectStore(KEYS)
  const stored: CryptoKey | undefined = await settled(keys().get(KEY_ID))
  if (stored) return stored
  const fresh = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
    "encrypt",
    "decrypt"
  ])
  await settled(keys().put(fresh, KEY_ID))
  return fresh
}

const vault = loadOnce(async () => {
  const database = await openStore()
  return { database, key: await sealingKey(database) }
})

// The name is sealed in, so that one value cannot be put in another's place.
const cipher = (nonce: Uint8Array<ArrayBuffer>, key: string) => ({
  name: "AES-GCM",
  iv: nonce,
  additionalData: new TextEncoder().encode(key)
})

const getItem = async (name: string) => {
  const { database, key } = await vault()
  const sealed: Sealed | undefined = await settled(database.transaction(SEALED).objectStore(SEALED).get(name))
  if (!sealed) return null
  return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(sealed.nonce, name), key, sealed.text))
}

const setItem = async (name: string, value: string) => {
  const { database, key } = await vault()
  const nonce = crypto.getRandomValues(new Uint8Array(NONCE_BYTES))
  const text = await crypto.subtle.encrypt(cipher(nonce, name), key, new TextEncoder().encode(value))
  await change(database, (sealed) => sealed.put({ nonce, text } satisfies Sealed, name))
}

const removeItem = async (name: string) => {
  const { database } = await vault()
  await change(database, (sealed) => sealed.delete(name))
}

const inTurn = makeTurns()

export const secureStorage: SecureStorage = {
  getItem: (key) => inTurn(() => getItem(checkSecureKey(key))),
  setItem: (key, value) => inTurn(() => setItem(checkSecureKey(key), value)),
  removeItem: (key) => inTurn(() => removeItem(checkSecureKey(key))),
  isDamage: (error) => error instanceof DOMException && error.name === "OperationError"
}
