import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import {
  attachmentRoom,
  type AttachmentRoom,
  attachPicked,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments
} from "../../outbox/attachments/pickAttachments"
import { appendComposerDraftAttachments } from "../../outbox/drafts/draftOperations"
import { pastedPicture } from "../../platform/exchange/pastedPicture"
import { showAlert } from "../../platform/screen/alerts"
import { threadDraftAtom, threadDraftKey } from "./threadDraftAtoms"

const alert = (title: string, message: string) => showAlert(title, message, [{ text: "知道了" }])

/** While a picture is being read the message waits for it. */
export const pickingName = (thread: ScopedThreadRef): string => `pick-attachments:${threadDraftKey(thread)}`

const attach = (
  thread: ScopedThreadRef,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>
): Promise<unknown> => {
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(thread.environmentId))
  const { attachments: held } = appAtomRegistry.get(threadDraftAtom(thread))
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  return onceAtATime(pickingName(thread), async () => {
    const { attachments, error } = await pick(
      attachmentRoom(config?.environment.capabilities ?? null, held.length)
    )
    const refused = appendComposerDraftAttachments(threadDraftKey(thread), attachments)
    const reasons = [error, refused > 0 ? "每条消息最多可添加 8 个附件。" : null].filter(
      (each) => each !== null
    )
    if (reasons.length > 0) alert("无法添加附件", [...new Set(reasons)].join("\n\n"))
  })
}

export const attachMediaToThread = (thread: ScopedThreadRef, source: "camera" | "library") =>
  attach(thread, (room) => pickComposerMedia(source, room))

export const attachFilesToThread = (thread: ScopedThreadRef) => attach(thread, pickComposerFiles)

export const attachPastedToThread = (thread: ScopedThreadRef, uris: ReadonlyArray<string>) =>
  attach(thread, async (room) => attachPicked(await Promise.all(uris.map(pastedPicture)), room))
