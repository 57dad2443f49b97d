import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import { photographedField } from "../../outbox/attachments/awaitedPhotograph"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  attachmentRoom,
  pickComposerMedia,
  type PickedAttachments
} from "../../outbox/attachments/pickAttachments"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { showTopToast } from "../../theme/overlays/topToast"
import { keepCaseOfPages, keepPages } from "../pages/keptPages"
import { photographPages } from "../pages/photographPages"
import type { ImageBatch } from "./batch/imageBatch"
import { IMAGE_EXTENSIONS, MAX_MATERIALS } from "./imageMaterials"
import { findBatch } from "./openBatches"

const TOO_MANY = `最多 ${MAX_MATERIALS} 个素材，多出的没有加入`

/** The name of the work, which each batch does once at a time. */
export const pickingFor = (draftKey: string): string => `images:pick:${draftKey}`

interface Picking {
  readonly environmentId: EnvironmentId
  readonly source: "camera" | "library"
  readonly draftKey: string
}

const pick = async (
  { draftKey, environmentId, source }: Picking,
  existingCount: number
): Promise<PickedAttachments> => {
  const capabilities = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment
    .capabilities
  const room = {
    ...attachmentRoom(capabilities ?? null, existingCount),
    // The limit of attachments is for messages. A file may have more pages.
    maxCount: MAX_MATERIALS,
    tooMany: TOO_MANY,
    acceptedExtensions: IMAGE_EXTENSIONS
  }
  return pickComposerMedia(source, room, photographedField(draftKey))
}

const choose = async (
  picking: Picking,
  existingCount: number
): Promise<ReadonlyArray<DraftComposerAttachment>> => {
  const { attachments, error } = await pick(picking, existingCount)
  if (error !== null) showTopToast(error, 3000)
  await keepPages(picking.draftKey, attachments)
  return attachments
}

export const addImages = async (
  batch: ImageBatch,
  environmentId: EnvironmentId,
  source: "camera" | "library"
): Promise<void> => {
  const { draftKey, materials } = batch.get()
  const picking = { draftKey, environmentId, source }
  const added = await onceAtATime(pickingFor(draftKey), async () => {
    if (source === "library") return choose(picking, materials.length)
    const { pages } = await photographPages({
      draftKey,
      earlier: 0,
      most: MAX_MATERIALS - materials.length,
      photograph: (taken) => pick(picking, materials.length + taken)
    })
    return pages
  })
  // A cloud drive may take minutes to hand out what was chosen before.
  if (added === null) return showTopToast("前面选的图片还没读完，请稍后再添加", 4000)
  if (added.length === 0) return
  const open = findBatch(draftKey)
  if (open !== undefined) {
    await open.addLocalImages(environmentId, added)
    return
  }
  // The lawyer has left the batch, and is offered these images later. The others may have become a PDF, or the next batch may have
  // taken over the layout: then the first draft is gone, and with it the case.
  const { caseOn, projectId } = batch.get()
  const isPlaced = getComposerDraftSnapshot(draftKey).project !== undefined
  if (!isPlaced && caseOn !== null && projectId !== null)
    keepCaseOfPages(draftKey, { environmentId: caseOn, projectId })
}
