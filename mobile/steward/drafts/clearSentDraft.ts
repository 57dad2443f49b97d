import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import type { ComposerDraft } from "../../outbox/drafts/composerDraft"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import { withoutSent } from "./stewardDraft"

/** `sent` is the draft as it stood when it went out. */
export const clearSentStewardDraft = (key: string, sent: ComposerDraft): void => {
  composerDrafts.change((drafts) => withoutSent(drafts, key, sent))
  // At once: after a sudden end it would stand in the field again.
  composerDrafts.flush().catch(() => undefined)
  // From now on the steward's conversation refers to what was uploaded.
  scheduleUnusedComposerAttachmentCleanup(sent.attachments, { releaseRemoteUploads: false })
}
