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

/**
 * Ends the transaction without waiting for the page. Safari keeps a page that is left, and with it what the page has begun: the
 * next start would wait for that, and show nothing.
 */
const ask = <A>(
  database: IDBDatabase,
  name: string,
  mode: IDBTransactionMode,
  request: (store: IDBObjectStore) => IDBRequest<A>
): Promise<A> => {
  const transaction = database.transaction(name, mode)
  const answer = settled(request(transaction.objectStore(name)))
  transaction.commit()
  return answer
}

/** Resolves once the change is on disk, not when it is merely accepted. */
const change = (database: IDBDatabase, apply: (sealed: IDBObjectStore) => void): Promise<void> =>
  new Promise((resolve, reject) => {
    const transaction = database.transaction(SEALED, "readwrite", { durability: "strict" })
    transaction.addEventListener("complete", () => resolve())
    transaction.addEventListener("abort", () => reject(transaction.error))
    apply(transaction.objectStore(SEALED))
    transaction.commit()
  })

const sealingKey = async (database: IDBDatabase): Promise<CryptoKey> => {
  const stored: CryptoKey | undefined = await ask(database, KEYS, "readonly", (keys) => keys.get(KEY_ID))
  if (stored) return stored
  const fresh = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, [
    "encrypt",
    "decrypt"
  ])
  await ask(database, KEYS, "readwrite", (keys) => keys.put(fresh, KEY_ID))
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
  const sealed: Sealed | undefined = await ask(database, SEALED, "readonly", (values) => values.get(name))
  if (!sealed) return null
  try {
    return new TextDecoder().decode(await crypto.subtle.decrypt(cipher(sealed.nonce, name), key, sealed.text))
  } catch (error) {
    // The value or its key is damaged.
    if (error instanceof DOMException && error.name === "OperationError") return null
    throw error
  }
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
  removeItem: (key) => inTurn(() => removeItem(checkSecureKey(key)))
}
