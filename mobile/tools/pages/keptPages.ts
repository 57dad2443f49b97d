import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { useEffect } from "react"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  type CleanupOptions,
  scheduleUnusedComposerAttachmentCleanup
} from "../../outbox/attachments/unusedAttachments"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { withAttachments, mergeComposerDraftContent } from "../../outbox/drafts/draftChanges"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"

// Pages for a tool are kept in a draft of the tool's own, like the attachments of an unsent message, until the tool has done
// its work. So neither going back nor the end of the app costs the photographs.

export const keptPages = (draftKey: string): ReadonlyArray<DraftComposerAttachment> =>
  getComposerDraftSnapshot(draftKey).attachments

export const useKeptPages = (draftKey: string): ReadonlyArray<DraftComposerAttachment> => {
  useEffect(() => void composerDrafts.ensureLoaded().catch(() => undefined), [])
  return useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, draftKey).attachments)
}

/** The case that the pages are for, wherever the lawyer goes on with them. Null where she has not said so. */
export const useCaseOfPages = (draftKey: string): CaseRef | null =>
  useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, draftKey).project ?? null)

export const keepCaseOfPages = (draftKey: string, ofCase: CaseRef | null): void =>
  updateComposerDraftSettings(draftKey, {
    project: ofCase
      ? {
          environmentId: EnvironmentId.make(ofCase.environmentId),
          projectId: ProjectId.make(ofCase.projectId),
          createdAt: new Date().toISOString()
        }
      : undefined
  })

/** Resolves once the pages are on the disk. It also does if the disk is full: the lawyer can still work on with them. */
export const keepPages = (draftKey: string, pages: ReadonlyArray<DraftComposerAttachment>): Promise<void> =>
  composerDrafts
    .changeNow((drafts) => mergeComposerDraftContent(drafts, draftKey, { text: "", attachments: pages }))
    .catch(() => undefined)

export const deletePages = (
  draftKey: string,
  pages: ReadonlyArray<DraftComposerAttachment>,
  options?: CleanupOptions
): void => {
  const ids = new Set(pages.map(({ id }) => id))
  composerDrafts.change((drafts) =>
    withAttachments(drafts, draftKey, (own) => own.filter(({ id }) => !ids.has(id)))
  )
  scheduleUnusedComposerAttachmentCleanup(pages, options)
}
