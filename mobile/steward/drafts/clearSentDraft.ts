import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import type { ComposerDraft } from "../../outbox/drafts/composerDraft"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { withoutSent } from "./stewardDraft"

/** `sent` is the draft as it stood when it went out. */
export const clearSentStewardDraft = (key: string, sent: ComposerDraft): void => {
  composerDrafts.change((drafts) => withoutSent(drafts, key, sent))
  // Written to the disk at once: if the app ended suddenly, the sent text would stand in the field again.
  composerDrafts.flush().catch(() => undefined)
  // From now on the steward's conversation uses the uploaded files, so only the phone's copies are deleted.
  scheduleUnusedComposerAttachmentCleanup(sent.attachments, { releaseRemoteUploads: false })
}
