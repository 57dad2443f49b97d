import type { UnfinishedWrite } from "./unfinishedWrite"

let noted: string | null = null

export const unfinishedWrite: UnfinishedWrite = {
  read: () => noted,
  note: (text) => void (noted = text)
}
