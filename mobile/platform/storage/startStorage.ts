import { getLinkingURL } from "expo-linking"
import { deleteItemAsync, getItem, setItem } from "expo-secure-store"

/** The one thing that the app reads before it draws: at once, without waiting for anything. */
export interface StartStorage {
  readonly read: () => string | null
  readonly write: (text: string) => void
  /** The text is gone once this returns: what follows may be the last thing that the app does. */
  readonly forget: () => void
}

const KEY = "first-picture"

/** The keystore of some phones fails for a while, which must not end the app at its start. */
const tryTo = (store: () => void, otherwise?: () => void) => {
  try {
    store()
  } catch (error) {
    console.warn(
      "[start] The phone's secure storage failed",
      error instanceof Error ? error.name : typeof error
    )
    otherwise?.()
  }
}

/** The text that was written last. The app would have to wait while the phone encrypts the same once more. */
let stored: string | null = null

export const startStorage: StartStorage = {
  // If a link opens the app at another screen, the picture of the first screen must not flash up before it.
  read: () => (getLinkingURL() === null ? getItem(KEY) : null),
  write: (text) => {
    if (text === stored) return
    tryTo(() => {
      setItem(KEY, text)
      stored = text
    })
  },
  forget: () => {
    stored = null
    tryTo(
      () => setItem(KEY, ""),
      // Deleting is slower, but works without the keystore.
      () => void deleteItemAsync(KEY).catch(() => undefined)
    )
  }
}
