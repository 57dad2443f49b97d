import type { ComposerDraft, ComposerDrafts } from "../../outbox/drafts/composerDraft"
import { withAttachments, withText } from "../../outbox/drafts/draftChanges"

/**
 * Names what is written to the steward about one case, or about none. The computer stands first, as in every name of a
 * draft: its files go there.
 */
export const stewardDraftKey = (environmentId: string, projectId: string | null): string =>
  `${environmentId}:steward${projectId === null ? "" : `/${encodeURIComponent(projectId)}`}`

/** What is left of a draft once it was sent as it stood then: all that was written and attached since. */
export const withoutSent = (drafts: ComposerDrafts, key: string, sent: ComposerDraft): ComposerDrafts => {
  const text = drafts[key]?.text ?? ""
  const gone = new Set(sent.attachments.map(({ id }) => id))
  const rest = text.startsWith(sent.text) ? text.slice(sent.text.length).trimStart() : text
  return withAttachments(withText(drafts, key, rest), key, (own) =>
    own.some(({ id }) => gone.has(id)) ? own.filter(({ id }) => !gone.has(id)) : own
  )
}
