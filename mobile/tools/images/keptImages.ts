import { ProjectId } from "@quarnix/contracts/identifiers"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { type ComposerDraft, composerDraftOf, type ComposerDrafts } from "../../outbox/drafts/composerDraft"
import { mergeComposerDraftContent, withSettings } from "../../outbox/drafts/draftChanges"
import type { AskedPdf, CaseImage, ImageSettings, KeptBatch } from "../../outbox/drafts/keptBatch"
import { type ImageProcessingState, keysOfBatches } from "./batch/batchState"
import { DEFAULT_SETTINGS } from "./imageMaterials"

// Changes to the images that are kept until they are in a PDF. Each function gives a new map of drafts, or the same one when
// nothing changes.

/** A photograph, or an image of a case. */
export interface KeptImage {
  readonly id: string
  readonly attachment?: DraftComposerAttachment
  readonly ofCase?: CaseImage
}

/** A draft's images, in the order that the lawyer gave them. */
export const imagesOf = ({ attachments, imageBatch }: ComposerDraft): ReadonlyArray<KeptImage> => {
  const photographs = new Map(attachments.map((attachment) => [attachment.id, attachment]))
  const ordered = (imageBatch?.images ?? []).flatMap(({ id, ofCase }): ReadonlyArray<KeptImage> => {
    if (ofCase !== undefined) return [{ id, ofCase }]
    const attachment = photographs.get(id)
    return attachment !== undefined && photographs.delete(id) ? [{ id, attachment }] : []
  })
  return [
    ...ordered,
    ...Array.from(photographs.values(), (attachment) => ({ id: attachment.id, attachment }))
  ]
}

/** The keys of batches that have images in no PDF yet, the latest one last. */
export const keysWithImages = (drafts: ComposerDrafts): ReadonlyArray<string> =>
  keysOfBatches(Object.keys(drafts)).filter((key) => imagesOf(drafts[key]!).length > 0)

const isUsual = (settings: ImageSettings): boolean =>
  Object.entries(DEFAULT_SETTINGS).every(([name, usual]) => settings[name as keyof ImageSettings] === usual)

/** Stores the batch as it is on the screen. Photographs of the draft that are not on the screen yet stay. */
export const withKept = (
  drafts: ComposerDrafts,
  { caseOn, draftKey, isCaseProposed, materials, projectId, settings }: ImageProcessingState,
  now: number
): ComposerDrafts => {
  const attachments = materials.flatMap(({ attachment }) => attachment ?? [])
  const whole = mergeComposerDraftContent(drafts, draftKey, { text: "", attachments })
  const { imageBatch, project } = composerDraftOf(whole, draftKey)
  const images = materials.map(({ caseRef, localId, name }) => ({
    id: localId,
    ...(caseRef && { ofCase: { ...caseRef, name } })
  }))
  const isBegun = images.length > 0 || !isUsual(settings)
  return withSettings(whole, draftKey, {
    imageBatch: isBegun ? { ...imageBatch, settings, images, isCaseProposed } : undefined,
    ...(caseOn !== null &&
      projectId !== null && {
        project: {
          environmentId: caseOn,
          projectId: ProjectId.make(projectId),
          createdAt: project?.createdAt ?? new Date(now).toISOString()
        }
      })
  })
}

const withBatch = (
  drafts: ComposerDrafts,
  key: string,
  change: (batch: KeptBatch) => KeptBatch
): ComposerDrafts => {
  const draft = drafts[key]
  return draft?.imageBatch === undefined
    ? drafts
    : { ...drafts, [key]: { ...draft, imageBatch: change(draft.imageBatch) } }
}

export const withAsked = (drafts: ComposerDrafts, key: string, asked: AskedPdf): ComposerDrafts =>
  withBatch(drafts, key, (batch) => ({ ...batch, asked }))

/** Forgets that a PDF was asked for, once it is known what has become of it. */
export const withoutAsked = (drafts: ComposerDrafts, key: string): ComposerDrafts =>
  withBatch(drafts, key, ({ asked: _, ...batch }) => batch)

/** Removes images from a draft. With the last one, the whole draft goes. */
export const withoutImages = (
  drafts: ComposerDrafts,
  key: string,
  ids: ReadonlyArray<string>
): ComposerDrafts => {
  const { [key]: draft, ...others } = drafts
  if (draft === undefined) return drafts
  const isLeft = ({ id }: { readonly id: string }) => !ids.includes(id)
  const attachments = draft.attachments.filter(isLeft)
  const left = withBatch({ [key]: { ...draft, attachments } }, key, (batch) => ({
    ...batch,
    images: batch.images.filter(isLeft)
  }))
  return imagesOf(left[key]!).length === 0 ? others : { ...others, ...left }
}

/**
 * Removes the images of a PDF that has been made. Other batches that still wait for a PDF in the same case must not take this
 * one for theirs.
 */
export const withPdfMade = (
  drafts: ComposerDrafts,
  key: string,
  { environmentId, images, projectId }: AskedPdf,
  filename: string
): ComposerDrafts => {
  const rest = withoutImages(withoutAsked(drafts, key), key, images)
  return Object.keys(rest).reduce((all, other) => {
    const asked = all[other]!.imageBatch?.asked
    const isSameCase = asked?.environmentId === environmentId && asked.projectId === projectId
    if (!isSameCase || asked.before === undefined) return all
    const before = { ...asked.before, alike: [...asked.before.alike, filename] }
    return withAsked(all, other, { ...asked, before })
  }, rest)
}
