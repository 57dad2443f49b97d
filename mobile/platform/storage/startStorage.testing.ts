import type { StartStorage } from "./startStorage"

let stored: string | null = null

export const startStorage: StartStorage = {
  read: () => stored,
  write: (text) => void (stored = text),
  forget: () => void (stored = null)
}
