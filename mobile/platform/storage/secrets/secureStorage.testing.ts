import { checkSecureKey } from "./secureKey"
import type { SecureStorage } from "./secureStorage"

const values = new Map<string, string>()

/** Secrets kept in memory, for tests. */
export const secureStorage: SecureStorage = {
  getItem: async (key) => values.get(checkSecureKey(key)) ?? null,
  setItem: async (key, value) => void values.set(checkSecureKey(key), value),
  removeItem: async (key) => void values.delete(checkSecureKey(key))
}
