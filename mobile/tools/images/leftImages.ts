import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import { computerToGoOn, type ToolComputer } from "../computers/toolComputers"
import { leftBatches } from "./batch/batchState"
import { DEFAULT_SETTINGS } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"
import type { AskedPdf } from "./keptBatch"
import { imagesOf, withoutAsked, withoutImages, withPdfMade } from "./keptImages"
import type { ImagesOfDraft } from "./useLeftImages"

/** The computer that goes on with images that were left. Images of a case are only on that case's computer. */
export const computerFor = (
  { images, project }: Pick<ImagesOfDraft, "images" | "project">,
  computers: ReadonlyArray<ToolComputer>,
  active: ToolComputer | null
): ToolComputer | null => {
  const ofCase = images.find((image) => image.ofCase !== undefined)?.ofCase
  return computerToGoOn(ofCase ?? project, computers, ofCase === undefined ? active : null)
}

export const goOnWith = (
  { draftKey, images, isCaseProposed, project, settings = imageBatch.get().settings }: ImagesOfDraft,
  { environmentId }: Pick<ToolComputer, "environmentId">
): Promise<void> =>
  imageBatch.resume({
    draftKey,
    environmentId,
    images,
    settings,
    projectId: project?.projectId ?? null,
    caseOn: project?.environmentId ?? null,
    isCaseProposed
  })

export const deleteImages = (draftKey: string): void =>
  scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(draftKey))

/** For a lawyer who has seen that there is no such PDF, or who wants another one. */
export const forgetAsked = (draftKey: string): void =>
  composerDrafts.change((drafts) => withoutAsked(drafts, draftKey))

/** Removes images that are in a PDF now, and keeps the others. `filename` is null if the PDF's name isn't known. */
export const letGoOfMade = (draftKey: string, asked: AskedPdf, filename: string | null): void => {
  const { attachments } = getComposerDraftSnapshot(draftKey)
  composerDrafts.change((drafts) =>
    filename === null
      ? withoutImages(withoutAsked(drafts, draftKey), draftKey, asked.images)
      : withPdfMade(drafts, draftKey, asked, filename)
  )
  if (imageBatch.get().draftKey === draftKey) imageBatch.startOver()
  scheduleUnusedComposerAttachmentCleanup(attachments.filter(({ id }) => asked.images.includes(id)))
}

/**
 * Restores the settings that the lawyer chose before there was an image. If she comes from a case, those for other cases are
 * kept for later.
 */
export const takeUpLayout = async (): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const drafts = appAtomRegistry.get(composerDraftsAtom)
  const { caseOn, draftKey: current, projectId, settings } = imageBatch.get()
  const begun = leftBatches(Object.keys(drafts), current).filter((key) => {
    const draft = drafts[key]!
    // A copy of the case on another computer counts as another one: the PDF is to go where she comes from.
    const isOfThisCase = draft.project?.projectId === projectId && draft.project?.environmentId === caseOn
    const isMeant = projectId === null || isOfThisCase
    return isMeant && draft.imageBatch !== undefined && imagesOf(draft).length === 0
  })
  const { imageBatch: kept, project } = drafts[begun.at(-1) ?? ""] ?? {}
  if (kept !== undefined && settings === DEFAULT_SETTINGS) {
    imageBatch.change({ settings: kept.settings })
    // Together with their case: otherwise the header would end up on the exhibits of the case that is proposed.
    if (projectId === null && project !== undefined) {
      imageBatch.chooseComputer(project.environmentId)
      if (kept.isCaseProposed === true) imageBatch.propose(project.projectId)
      else imageBatch.change({ projectId: project.projectId })
    }
  }
  for (const key of begun) clearComposerDraft(key)
}
