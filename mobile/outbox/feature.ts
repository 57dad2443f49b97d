import type { Feature } from "../theme/navigation/feature"

export const outbox: Feature = {
  workers: [
    () => import("./delivery/ThreadOutboxDrainWorker"),
    () => import("./attachments/AttachmentUploads"),
    () => import("./attachments/LostPhotograph")
  ],
  cleaners: [() => import("./outboxCleaner")]
}
