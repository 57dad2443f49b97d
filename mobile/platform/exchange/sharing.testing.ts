import type { Sharing } from "./sharing"

/** Every app takes what it is given. */
export const sharing: Sharing = {
  canShareFiles: async () => true,
  shareFile: async () => undefined,
  openFile: async () => undefined,
  shareText: async () => undefined
}
