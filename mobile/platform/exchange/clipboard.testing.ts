import type { Clipboard } from "./clipboard"

let copied = ""

export const clipboard: Clipboard = {
  writeText: async (text) => void (copied = text),
  readText: async () => copied
}
