import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import type { AskedPdf, KeptBatch } from "../../outbox/drafts/keptBatch"
import { computerToGoOn, type ToolComputer } from "../computers/toolComputers"
import { keysOfBatches } from "./batch/batchState"
import type { ImageBatch } from "./batch/imageBatch"
import { DEFAULT_SETTINGS } from "./imageMaterials"
import { imagesOf, withoutAsked, withoutImages, withPdfMade } from "./keptImages"
import { beginBatch, findBatch } from "./openBatches"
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

/** Goes on with images that were left. Does nothing if another screen shows them: the lawyer then goes on with them on both. */
export const goOnWith = (
  { draftKey, images, isCaseProposed, project, settings }: ImagesOfDraft & Pick<KeptBatch, "settings">,
  { environmentId }: ToolComputer
): void => {
  if (findBatch(draftKey) !== undefined) return
  const ofCase = { projectId: project?.projectId ?? null, caseOn: project?.environmentId ?? null }
  void beginBatch({ draftKey, settings, isCaseProposed, ...ofCase }).resume(environmentId, images)
}

/** Deletes only these: others may have come from a cloud drive while the lawyer was asked whether to delete them. */
export const deleteImages = ({ draftKey, images }: Pick<ImagesOfDraft, "draftKey" | "images">): void => {
  const ids = images.map(({ id }) => id)
  findBatch(draftKey)?.remove(ids)
  composerDrafts.change((drafts) => withoutImages(drafts, draftKey, ids))
  scheduleUnusedComposerAttachmentCleanup(images.flatMap(({ attachment }) => attachment ?? []))
}

/** Forgets the PDF that was asked for, once the lawyer has seen that there is none, or wants another one. */
export const forgetAsked = (draftKey: string): void =>
  composerDrafts.change((drafts) => withoutAsked(drafts, draftKey))

/** Removes images that are in a PDF now, and keeps the others. `filename` is null if the PDF's name isn't known. */
export const letGoOfMade = (draftKey: string, asked: AskedPdf, filename: string | null): void => {
  const { attachments } = getComposerDraftSnapshot(draftKey)
  findBatch(draftKey)?.remove(asked.images)
  composerDrafts.change((drafts) =>
    filename === null
      ? withoutImages(withoutAsked(drafts, draftKey), draftKey, asked.images)
      : withPdfMade(drafts, draftKey, asked, filename)
  )
  scheduleUnusedComposerAttachmentCleanup(attachments.filter(({ id }) => asked.images.includes(id)))
}

/**
 * Restores the settings that the lawyer chose before there was an image. If she comes from a case, those for other cases are
 * kept for later.
 */
export const takeUpLayout = async (batch: ImageBatch): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const drafts = appAtomRegistry.get(composerDraftsAtom)
  const { caseOn, projectId, settings } = batch.get()
  const begun = keysOfBatches(Object.keys(drafts)).filter((key) => {
    const draft = drafts[key]!
    // A copy of the case on another computer counts as another one: the PDF is to go where the lawyer comes from.
    const isOfThisCase = draft.project?.projectId === projectId && draft.project?.environmentId === caseOn
    const isMeant = projectId === null || isOfThisCase
    return (
      isMeant &&
      findBatch(key) === undefined &&
      draft.imageBatch !== undefined &&
      imagesOf(draft).length === 0
    )
  })
  const { imageBatch: kept, project } = drafts[begun.at(-1) ?? ""] ?? {}
  if (kept !== undefined && settings === DEFAULT_SETTINGS) {
    batch.change({ settings: kept.settings })
    // Together with their case: otherwise the header would end up on the exhibits of the case that is proposed.
    if (projectId === null && project !== undefined) {
      batch.chooseComputer(project.environmentId)
      if (kept.isCaseProposed === true) batch.propose(project.projectId)
      else batch.change({ projectId: project.projectId })
    }
  }
  for (const key of begun) clearComposerDraft(key)
}
