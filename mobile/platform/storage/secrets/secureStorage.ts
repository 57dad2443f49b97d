import * as SecureStore from "expo-secure-store"
import { splitSecrets } from "./splitSecrets"

/**
 * Small secrets, kept encrypted with a key that never leaves this device. Calls take effect in their order.
 * Keys consist of letters, digits, "_", "-" and single dots between them.
 */
export interface SecureStorage {
  /** What is damaged for good counts as missing, so that it can be written anew. Any other failure rejects. */
  readonly getItem: (key: string) => Promise<string | null>
  /** After a crash the key holds the old value or the new one, never a part. */
  readonly setItem: (key: string, value: string) => Promise<void>
  /** A key without a value is no error. */
  readonly removeItem: (key: string) => Promise<void>
}

/** The library throws the same kind of error for a keystore that is only busy, so the message has to tell damage from that. */
const DAMAGED = /parse the encrypted JSON|(?:encryption|encoding) scheme|tag length|base-?64|No value for/i

export const secureStorage: SecureStorage = splitSecrets({
  getItem: (key) =>
    SecureStore.getItemAsync(key).catch((error: unknown) => {
      if (error instanceof Error && DAMAGED.test(error.message)) return null
      throw error
    }),
  setItem: (key, value) => SecureStore.setItemAsync(key, value),
  removeItem: (key) => SecureStore.deleteItemAsync(key)
})
