import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  attachmentRoom,
  pickComposerMedia,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { showTopToast } from "../../theme/overlays/topToast"
import { photographPages } from "../widgets/photographPages"
import { IMAGE_EXTENSIONS, MAX_MATERIALS } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"

const TOO_MANY = `最多 ${MAX_MATERIALS} 个素材，多出的没有加入`

const pick = async (
  environmentId: EnvironmentId,
  source: "camera" | "library",
  taken: number
): Promise<ReadonlyArray<DraftComposerAttachment>> => {
  const capabilities = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment
    .capabilities
  const room = {
    ...attachmentRoom(capabilities ?? null, taken),
    // The limit of attachments is for messages. A file may have more pages.
    maxCount: MAX_MATERIALS,
    acceptedExtensions: IMAGE_EXTENSIONS
  }
  const { attachments, error } = await pickComposerMedia(source, room)
  if (error !== null) showTopToast(error === tooManyAttachments(room) ? TOO_MANY : error, 3000)
  return attachments
}

const photograph = async (environmentId: EnvironmentId): Promise<ReadonlyArray<DraftComposerAttachment>> => {
  let pages: ReadonlyArray<DraftComposerAttachment> = []
  const areWanted = await photographPages(MAX_MATERIALS, async () => {
    const next = await pick(environmentId, "camera", pages.length)
    pages = [...pages, ...next]
    return next.length === 0 ? null : pages.length
  })
  if (areWanted) return pages
  scheduleUnusedComposerAttachmentCleanup(pages)
  return []
}

export const addImages = async (
  environmentId: EnvironmentId,
  source: "camera" | "library"
): Promise<void> => {
  const picked = await onceAtATime("images:pick", () =>
    source === "camera" ? photograph(environmentId) : pick(environmentId, source, 0)
  )
  if (picked === null || picked.length === 0) return
  const dropped = await imageBatch.addLocalImages(environmentId, picked)
  if (dropped > 0) showTopToast(TOO_MANY, 3000)
}
