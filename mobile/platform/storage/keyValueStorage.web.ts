import type { KeyValueStorage } from "./keyValueStorage"

/** Other programs served from the same address share the browser's storage. */
const keyOf = (key: string) => `veskora:${key}`

export const keyValueStorage: KeyValueStorage = {
  getItem: async (key) => localStorage.getItem(keyOf(key)),
  setItem: async (key, value) => localStorage.setItem(keyOf(key), value),
  removeItem: async (key) => localStorage.removeItem(keyOf(key))
}
