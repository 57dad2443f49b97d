import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../connection/environmentServers"
import { photographedField } from "../../outbox/attachments/awaitedPhotograph"
import {
  attachmentRoom,
  type AttachmentRoom,
  attachPicked,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments
} from "../../outbox/attachments/pickAttachments"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { appendComposerDraftAttachments } from "../../outbox/drafts/draftOperations"
import { pastedPictures } from "../../platform/exchange/pastedPictures"
import { pasteInto, pickInto } from "./pickInto"

/** Where files are added, and which computer is to take them. */
export interface AttachingDraft {
  readonly draftKey: string
  readonly environmentId: EnvironmentId
  /** How many attachments in other fields go out with this one. */
  readonly heldElsewhere?: number
  readonly whyCamera?: AttachmentRoom["whyCamera"]
  /** The title of an alert about a failure. If absent, it is the usual one for what is being added. */
  readonly failureTitle?: AttachmentRoom["failureTitle"]
}

const attach = (
  { draftKey, environmentId, failureTitle, heldElsewhere = 0, whyCamera }: AttachingDraft,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  into = pickInto
): Promise<unknown> => {
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  const { attachments: held } = getComposerDraftSnapshot(draftKey)
  const room = {
    ...attachmentRoom(config?.environment.capabilities ?? null, held.length + heldElsewhere),
    ...(failureTitle !== undefined && { failureTitle }),
    ...(whyCamera !== undefined && { whyCamera })
  }
  return into(draftKey, room, pick, (attachments) =>
    appendComposerDraftAttachments(draftKey, attachments, { heldElsewhere })
  )
}

export const attachMedia = (draft: AttachingDraft, source: "camera" | "library") =>
  attach({ failureTitle: "无法添加照片或视频", ...draft }, (room) =>
    pickComposerMedia(source, room, photographedField(draft.draftKey))
  )

export const attachFiles = (draft: AttachingDraft) =>
  attach({ failureTitle: "无法添加文件", ...draft }, pickComposerFiles)

/** Reads pictures from the clipboard. That may have dropped one by now; the others are attached all the same. */
export const pickPasted = async (
  uris: ReadonlyArray<string>,
  room: AttachmentRoom
): Promise<PickedAttachments> => {
  const read = await Promise.all(uris.map((uri) => pastedPictures.read(uri).catch(() => null)))
  const pictures = read.filter((each) => each !== null)
  const { attachments, error } = await attachPicked(pictures, room)
  uris.forEach(pastedPictures.forget)
  const lost = read.length - pictures.length
  const reasons = [error, lost > 0 ? `有 ${lost} 张粘贴的图片无法读取。` : null].filter(
    (each) => each !== null
  )
  return { attachments, error: reasons.join("\n") || null }
}

export const attachPasted = (draft: AttachingDraft, uris: ReadonlyArray<string>): Promise<unknown> =>
  attach(draft, (room) => pickPasted(uris, room), pasteInto)
