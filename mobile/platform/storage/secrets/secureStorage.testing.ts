import { checkSecureKey } from "./secureKey"
import type { SecureStorage } from "./secureStorage"

const values = new Map<string, string>()

export const DAMAGED_SECRET = "\u0000damaged"

/** Secrets kept in memory, for tests. */
export const secureStorage: SecureStorage = {
  getItem: async (key) => {
    const value = values.get(checkSecureKey(key)) ?? null
    if (value === DAMAGED_SECRET) throw new Error(value)
    return value
  },
  setItem: async (key, value) => void values.set(checkSecureKey(key), value),
  removeItem: async (key) => void values.delete(checkSecureKey(key)),
  isDamage: (error) => error instanceof Error && error.message === DAMAGED_SECRET
}
