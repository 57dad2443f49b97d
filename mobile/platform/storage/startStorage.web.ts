import type { StartStorage } from "./startStorage"

const KEY = "veskora:first-picture"

/** A link to another screen does not show the first one before it. */
const isFirstScreen = location.pathname === "/" && location.search === ""

export const startStorage: StartStorage = {
  read: () => (isFirstScreen ? localStorage.getItem(KEY) : null),
  write: (text) => localStorage.setItem(KEY, text),
  forget: () => localStorage.removeItem(KEY)
}
