import type { Feature } from "../theme/navigation/feature"

export const mailbox: Feature = {
  workers: [
    () => import("./OfflineSyncBootstrap"),
    () => import("./CommandEnds"),
    () => import("./quick/QuickChatStoreBootstrap")
  ],
  cleaners: [() => import("./mailboxCleaner")]
}
