import type { Sharing } from "./sharing"

/** Sharing that always succeeds. */
export const sharing: Sharing = {
  canShareFiles: async () => true,
  shareFile: async () => undefined,
  openFile: async () => undefined,
  shareText: async () => undefined
}
