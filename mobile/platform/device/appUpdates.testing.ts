import type { AppUpdates } from "./appUpdates"

/** A build without updates. A test that needs some passes an object of its own. */
export const appUpdates: AppUpdates = {
  isEnabled: false,
  running: { id: "", createdAt: null, isEmbedded: true },
  check: async () => false,
  download: async () => false,
  restart: () => Promise.reject(new Error("Nothing starts again here.")),
  activity: () => ({ isDownloading: false, isPending: false, progress: null }),
  subscribe: () => () => undefined
}
