import * as SystemClipboard from "expo-clipboard"

export interface Clipboard {
  /** Rejects when the text did not reach the clipboard. */
  readonly writeText: (text: string) => Promise<void>
  /** Empty when the clipboard holds no text. A browser may ask the user first, and rejects if refused. */
  readonly readText: () => Promise<string>
}

export const clipboard: Clipboard = {
  writeText: async (text) => {
    if (!(await SystemClipboard.setStringAsync(text))) throw new Error("The clipboard refused the text")
  },
  readText: () => SystemClipboard.getStringAsync()
}
