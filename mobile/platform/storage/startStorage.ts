import { getItem, setItem } from "expo-secure-store"

/** The one thing that the app reads before it draws: at once, without waiting for anything. */
export interface StartStorage {
  readonly read: () => string | null
  readonly write: (text: string) => void
  /** Done when it returns: what follows may be the last thing that the app does. */
  readonly forget: () => void
}

const KEY = "first-picture"

export const startStorage: StartStorage = {
  read: () => getItem(KEY),
  write: (text) => setItem(KEY, text),
  // Deleting takes its time.
  forget: () => setItem(KEY, "")
}
