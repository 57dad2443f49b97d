import type { StartStorage } from "./startStorage"

const KEY = "veskora:first-picture"

/** If a link opens the app at another screen, the picture of the first screen must not flash up before it. */
const isFirstScreen = location.pathname === "/" && location.search === ""

export const startStorage: StartStorage = {
  read: () => (isFirstScreen ? localStorage.getItem(KEY) : null),
  write: (text) => localStorage.setItem(KEY, text),
  forget: () => localStorage.removeItem(KEY)
}
