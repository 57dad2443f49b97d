import { useAtomValue } from "@effect/atom-react/Hooks"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"

/** Whether files are being read that were chosen for the question in this field. It may still be empty, and can't be sent yet. */
export const isPickingFor = (draftKey: string): boolean =>
  getComposerDraftSnapshot(draftKey).reading !== undefined

export const useIsPickingFor = (draftKey: string): boolean =>
  useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, draftKey).reading !== undefined)
