import type { ComposerDraft, ComposerDrafts } from "../../outbox/drafts/composerDraft"
import { withAttachments, withText } from "../../outbox/drafts/draftChanges"

/**
 * The key of the steward's draft for one case, or for none. Like every draft key it begins with the computer, to which
 * the draft's files are uploaded.
 */
export const stewardDraftKey = (environmentId: string, projectId: string | null): string =>
  `${environmentId}:steward${projectId === null ? "" : `/${encodeURIComponent(projectId)}`}`

/** Keyboards that write down speech end the sentence with its sign a moment later, also if it has been sent by then. */
const withoutEndSign = (text: string) => text.replace(/[\s，。？！]+$/, "")

/**
 * Removes what was sent from a draft. If its text was changed after sending, all of the text stays: nobody can tell which words
 * belong to the next message.
 */
export const withoutSent = (drafts: ComposerDrafts, key: string, sent: ComposerDraft): ComposerDrafts => {
  const gone = new Set(sent.attachments.map(({ id }) => id))
  const isUnchanged = withoutEndSign(drafts[key]?.text ?? "") === withoutEndSign(sent.text)
  return withAttachments(isUnchanged ? withText(drafts, key, "") : drafts, key, (own) =>
    own.some(({ id }) => gone.has(id)) ? own.filter(({ id }) => !gone.has(id)) : own
  )
}
