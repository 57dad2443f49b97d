import * as SystemClipboard from "expo-clipboard"
import type { Clipboard } from "./clipboard"

export type { Clipboard } from "./clipboard"

export const clipboard: Clipboard = {
  // The library's own way to write calls it a success when the browser refuses.
  writeText: async (text) => navigator.clipboard.writeText(text),
  readText: () => SystemClipboard.getStringAsync()
}
