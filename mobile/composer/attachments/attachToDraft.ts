import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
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
import { pastedPicture } from "../../platform/exchange/pastedPicture"
import { showAlert } from "../../platform/screen/alerts"
import { pickingName } from "./pickingName"

/** Where files are added, and which computer is to take them. */
export interface AttachingDraft {
  readonly draftKey: string
  readonly environmentId: EnvironmentId
  /** Attachments in other fields that go out with this one. */
  readonly heldElsewhere?: number
}

const attach = (
  { draftKey, environmentId, heldElsewhere = 0 }: AttachingDraft,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>
): Promise<unknown> => {
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  const { attachments: held } = getComposerDraftSnapshot(draftKey)
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  return onceAtATime(pickingName(draftKey), async () => {
    const { attachments, error } = await pick(
      attachmentRoom(config?.environment.capabilities ?? null, held.length + heldElsewhere)
    )
    const refused = appendComposerDraftAttachments(draftKey, attachments, { heldElsewhere })
    const reasons = [error, refused > 0 ? "每条消息最多可添加 8 个附件。" : null].filter(
      (each) => each !== null
    )
    if (reasons.length > 0) {
      showAlert("无法添加附件", [...new Set(reasons)].join("\n\n"))
    }
  })
}

export const attachMedia = (draft: AttachingDraft, source: "camera" | "library") =>
  attach(draft, (room) => pickComposerMedia(source, room, photographedField(draft.draftKey)))

export const attachFiles = (draft: AttachingDraft) => attach(draft, pickComposerFiles)

export const attachPasted = (draft: AttachingDraft, uris: ReadonlyArray<string>) =>
  attach(draft, async (room) => attachPicked(await Promise.all(uris.map(pastedPicture)), room))
