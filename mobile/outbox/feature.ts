import type { Feature } from "../theme/navigation/feature"

export const outbox: Feature = {
  workers: [
    () => import("./delivery/ThreadOutboxDrainWorker"),
    () => import("./attachments/AttachmentUploads")
  ],
  cleaners: [() => import("./outboxCleaner")]
}
