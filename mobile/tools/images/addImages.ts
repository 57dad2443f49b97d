import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { attachmentRoom, pickComposerMedia } from "../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { showAlert } from "../../platform/screen/alerts"
import { showTopToast } from "../../theme/overlays/topToast"
import { IMAGE_EXTENSIONS, MAX_MATERIALS } from "./imageMaterials"
import { imageBatch } from "./imageProcessing"

type MorePages = "more" | "done" | "cancel"

/** Whoever touches beside the question keeps what was photographed. */
const askMorePages = (pages: number): Promise<MorePages> =>
  new Promise((resolve) =>
    showAlert(`已拍 ${pages} 页`, "还有下一页吗？", [
      { text: "再拍一页", onPress: () => resolve("more") },
      { text: `完成（已拍 ${pages} 页）`, style: "cancel", onPress: () => resolve("done") },
      { text: "取消", style: "destructive", onPress: () => resolve("cancel") }
    ])
  )

const pick = async (
  environmentId: EnvironmentId,
  source: "camera" | "library",
  taken: number
): Promise<ReadonlyArray<DraftComposerAttachment>> => {
  const capabilities = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment
    .capabilities
  const { attachments, error } = await pickComposerMedia(source, {
    ...attachmentRoom(capabilities ?? null, taken),
    acceptedExtensions: IMAGE_EXTENSIONS
  })
  if (error !== null) showTopToast(error, 3000)
  return attachments
}

const photograph = async (environmentId: EnvironmentId): Promise<ReadonlyArray<DraftComposerAttachment>> => {
  let pages: ReadonlyArray<DraftComposerAttachment> = []
  for (;;) {
    const next = await pick(environmentId, "camera", pages.length)
    if (next.length === 0) return pages
    pages = [...pages, ...next]
    const answer = await askMorePages(pages.length)
    if (answer === "done") return pages
    if (answer === "cancel") {
      scheduleUnusedComposerAttachmentCleanup(pages)
      return []
    }
  }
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
  if (dropped > 0) showTopToast(`最多 ${MAX_MATERIALS} 个素材，多出的没有加入`, 3000)
}
