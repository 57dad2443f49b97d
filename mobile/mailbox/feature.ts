import type { Feature } from "../theme/navigation/feature"

export const mailbox: Feature = {
  workers: [() => import("./OfflineSyncBootstrap")],
  cleaners: [() => import("./mailboxCleaner")]
}
