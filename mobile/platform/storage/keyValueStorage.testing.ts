import type { KeyValueStorage } from "./keyValueStorage"

const values = new Map<string, string>()

/** Values kept in memory, for tests. */
export const keyValueStorage: KeyValueStorage = {
  getItem: async (key) => values.get(key) ?? null,
  setItem: async (key, value) => void values.set(key, value),
  removeItem: async (key) => void values.delete(key)
}
