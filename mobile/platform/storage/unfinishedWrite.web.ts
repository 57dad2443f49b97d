import type * as Native from "./unfinishedWrite"

const keyOf = (what: Native.Unfinished) => `veskora:unfinished-write:${what}`

export const unfinishedWrite: typeof Native.unfinishedWrite = {
  read: (what) => localStorage.getItem(keyOf(what)),
  note: (what, text) => {
    try {
      if (text === null) localStorage.removeItem(keyOf(what))
      else localStorage.setItem(keyOf(what), text)
    } catch {
      // If the disk is full, the write itself fails too, and reports it.
    }
  }
}
