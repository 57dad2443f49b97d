import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect } from "react"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import { photographedField } from "../../outbox/attachments/awaitedPhotograph"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  attachmentRoom,
  pickComposerMedia,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { clearComposerDraftContent, mergeComposerDraftContent } from "../../outbox/drafts/draftOperations"
import { showTopToast } from "../../theme/overlays/topToast"
import { photographPages } from "../widgets/photographPages"
import { IMAGE_EXTENSIONS, MAX_MATERIALS } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"

const TOO_MANY = `最多 ${MAX_MATERIALS} 个素材，多出的没有加入`

/**
 * What was photographed and is not in the batch yet. It is kept like the attachments of an unsent message, because the
 * system may end the app behind its camera.
 */
const PHOTOGRAPHS = "image-processing"

const PICKING = "images:pick"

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
  const { attachments, error } = await pickComposerMedia(source, room, photographedField(PHOTOGRAPHS))
  if (error !== null) showTopToast(error === tooManyAttachments(room) ? TOO_MANY : error, 3000)
  return attachments
}

const photographs = () => getComposerDraftSnapshot(PHOTOGRAPHS).attachments

const photograph = async (environmentId: EnvironmentId): Promise<void> => {
  const areWanted = await photographPages(MAX_MATERIALS, async () => {
    const next = await pick(environmentId, "camera", photographs().length)
    // A full disk keeps nobody from working on with them.
    await mergeComposerDraftContent(PHOTOGRAPHS, { text: "", attachments: next }).catch(() => undefined)
    return next.length === 0 ? null : photographs().length
  })
  if (!areWanted) clearComposerDraftContent(PHOTOGRAPHS)
}

const add = async (
  environmentId: EnvironmentId,
  images: ReadonlyArray<DraftComposerAttachment>
): Promise<void> => {
  if (images.length === 0) return
  const dropped = await imageBatch.addLocalImages(environmentId, images)
  if (dropped > 0) showTopToast(TOO_MANY, 3000)
}

/** From here on the batch has their files. */
const takePhotographs = (): ReadonlyArray<DraftComposerAttachment> => {
  const taken = photographs()
  clearComposerDraftContent(PHOTOGRAPHS, { deferAttachmentCleanup: true })
  return taken
}

export const addImages = async (
  environmentId: EnvironmentId,
  source: "camera" | "library"
): Promise<void> => {
  const picked = await onceAtATime(PICKING, async () => {
    if (source === "library") return pick(environmentId, source, 0)
    await photograph(environmentId)
    return takePhotographs()
  })
  await add(environmentId, picked ?? [])
}

/** Adds what was photographed before the app ended, once there is a computer for it. */
export const useLeftPhotographs = (environmentId: EnvironmentId | null): void => {
  const left = useAtomValue(composerDraftsAtom, (drafts) => composerDraftOf(drafts, PHOTOGRAPHS).attachments)
  useEffect(() => void composerDrafts.ensureLoaded().catch(() => undefined), [])
  useEffect(() => {
    if (environmentId === null || left.length === 0) return
    // Those of a series that is still being taken wait for its end.
    void onceAtATime(PICKING, async () => takePhotographs()).then((taken) => add(environmentId, taken ?? []))
  }, [environmentId, left])
}
