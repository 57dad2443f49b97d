import { getLinkingURL } from "expo-linking"
import { deleteItemAsync, getItem, setItem } from "expo-secure-store"

/** The one thing that the app reads before it draws: at once, without waiting for anything. */
export interface StartStorage {
  readonly read: () => string | null
  readonly write: (text: string) => void
  /** Done when it returns: what follows may be the last thing that the app does. */
  readonly forget: () => void
}

const KEY = "first-picture"

/** Some phones refuse their own keys for a while. No start is worth ending the app for. */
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

export const startStorage: StartStorage = {
  // A link to another screen does not show the first one before it.
  read: () => (getLinkingURL() === null ? getItem(KEY) : null),
  write: (text) => tryTo(() => setItem(KEY, text)),
  forget: () =>
    tryTo(
      () => setItem(KEY, ""),
      // This takes its time, but needs no key.
      () => void deleteItemAsync(KEY).catch(() => undefined)
    )
}
