import * as SecureStore from "expo-secure-store"
import { splitSecrets } from "./splitSecrets"

/**
 * Small secrets, kept encrypted with a key that never leaves this device. Calls take effect in their order.
 * Keys consist of letters, digits, "_", "-" and single dots between them.
 */
export interface SecureStorage {
  readonly getItem: (key: string) => Promise<string | null>
  /** After a crash the key holds the old value or the new one, never a part. */
  readonly setItem: (key: string, value: string) => Promise<void>
  /** A key without a value is no error. */
  readonly removeItem: (key: string) => Promise<void>
  /** Whether a value could not be read because it is damaged. Any other may be read the next time. */
  readonly isDamage: (error: unknown) => boolean
}

/** The library throws the same kind of error for a keystore that is only busy, so the message has to tell damage from that. */
const DAMAGED = /parse the encrypted JSON|(?:encryption|encoding) scheme|tag length|base-?64|No value for/i

export const secureStorage: SecureStorage = splitSecrets({
  getItem: (key) => SecureStore.getItemAsync(key),
  setItem: (key, value) => SecureStore.setItemAsync(key, value),
  removeItem: (key) => SecureStore.deleteItemAsync(key),
  isDamage: (error) => error instanceof Error && DAMAGED.test(error.message)
})
