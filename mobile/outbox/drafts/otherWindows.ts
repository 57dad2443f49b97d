import type { ComposerDraft, ComposerDrafts } from "./composerDraft"

const hasContent = (draft: ComposerDraft | undefined): boolean =>
  draft !== undefined && (draft.text !== "" || draft.attachments.length > 0)

/**
 * The drafts of this window after another one has written `found`. A draft is taken from there, or removed because it
 * was sent there, only if this window has not changed it since `known` was read.
 */
export const withDraftsOfOthers = (
  drafts: ComposerDrafts,
  known: ComposerDrafts,
  found: ComposerDrafts
): ComposerDrafts => {
  const isUntouched = (key: string) =>
    drafts[key] === known[key] && (drafts[key] === undefined || hasContent(drafts[key]))
  const keys = new Set([...Object.keys(drafts), ...Object.keys(found)])
  return Object.fromEntries(
    [...keys].flatMap((key) => {
      const draft = (isUntouched(key) ? found : drafts)[key]
      return draft === undefined ? [] : [[key, draft]]
    })
  )
}
