import type { Unfinished, UnfinishedWrite } from "./unfinishedWrite"

const noted = new Map<Unfinished, string | null>()

export const unfinishedWrite: UnfinishedWrite = {
  read: (what) => noted.get(what) ?? null,
  note: (what, text) => void noted.set(what, text)
}
