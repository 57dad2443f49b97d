import type { Feature } from "../theme/navigation/feature"

export const mailbox: Feature = {
  workers: [() => import("./OfflineSyncBootstrap"), () => import("./CommandEnds")],
  cleaners: [() => import("./mailboxCleaner")]
}
