import type * as Native from "./unfinishedWrite"

const keyOf = (what: Native.Unfinished) => `veskora:unfinished-write:${what}`

export const unfinishedWrite: typeof Native.unfinishedWrite = {
  read: (what) => localStorage.getItem(keyOf(what)),
  note: (what, text) => {
    try {
      if (text === null) localStorage.removeItem(keyOf(what))
      else localStorage.setItem(keyOf(what), text)
    } catch {
      // On a full disk it is only stored in the usual way, which says so itself.
    }
  }
}
