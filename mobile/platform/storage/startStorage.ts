import { deleteItemAsync, getItem, setItem } from "expo-secure-store"

/** The one thing that the app reads before it draws: at once, without waiting for anything. */
export interface StartStorage {
  readonly read: () => string | null
  readonly write: (text: string) => void
  readonly forget: () => void
}

const KEY = "first-picture"

export const startStorage: StartStorage = {
  read: () => getItem(KEY),
  write: (text) => setItem(KEY, text),
  forget: () => void deleteItemAsync(KEY)
}
