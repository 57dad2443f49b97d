import type * as Native from "./unfinishedWrite"

const KEY = "veskora:unfinished-write"

export const unfinishedWrite: typeof Native.unfinishedWrite = {
  read: () => localStorage.getItem(KEY),
  note: (text) => {
    try {
      if (text === null) localStorage.removeItem(KEY)
      else localStorage.setItem(KEY, text)
    } catch {
      // On a full disk it is only stored in the usual way, which says so itself.
    }
  }
}
