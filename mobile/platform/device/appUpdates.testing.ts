import type { AppUpdates } from "./appUpdates"

/** Tests hand one of their own to whatever uses it. */
export const appUpdates: AppUpdates = {
  isEnabled: false,
  running: { id: "", createdAt: null, isEmbedded: true },
  check: async () => false,
  download: async () => false,
  restart: () => Promise.reject(new Error("Nothing starts again here.")),
  activity: () => ({ isDownloading: false, isPending: false, progress: null }),
  subscribe: () => () => undefined
}
