import type { ComposerDraft, ComposerDrafts } from "./composerDraft"

const hasContent = (draft: ComposerDraft | undefined): boolean =>
  draft !== undefined && (draft.text !== "" || draft.attachments.length > 0)

/**
 * What stands in the fields of this window once another one has written `found`. Only where this one has changed nothing
 * since it knew `known` does the other's text take its place, or its sending empty the field.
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
