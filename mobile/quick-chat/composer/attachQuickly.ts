import { pickingName } from "../../composer/attachments/pickingName"
import { onceAtATime } from "../../connection/underWay"
import { photographedField } from "../../outbox/attachments/awaitedPhotograph"
import {
  type AttachmentRoom,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { showAlert } from "../../platform/screen/alerts"
import { quickAttachmentRoom } from "../attachments/quickAttachment"
import type { QuickAttachments } from "../attachments/quickAttachments"

/** Has the user choose what a question is about. `count` is how many it has already. */
const attach = (
  draftKey: string,
  { add }: Pick<QuickAttachments, "add">,
  count: number,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>
): Promise<unknown> =>
  onceAtATime(pickingName(draftKey), async () => {
    const room = quickAttachmentRoom(count)
    const { attachments, error } = await pick(room)
    const refused = add(attachments)
    const reasons = [error, refused > 0 ? tooManyAttachments(room) : null].filter((each) => each !== null)
    if (reasons.length > 0) {
      showAlert("无法添加附件", [...new Set(reasons)].join("\n\n"))
    }
  })

export const quickPickers = (
  draftKey: string,
  attachments: Pick<QuickAttachments, "add">,
  count: number
) => ({
  onPickCamera: () =>
    void attach(draftKey, attachments, count, (room) =>
      pickComposerMedia("camera", room, photographedField(draftKey))
    ),
  onPickPhotos: () =>
    void attach(draftKey, attachments, count, (room) =>
      pickComposerMedia("library", room, photographedField(draftKey))
    ),
  onPickFiles: () => void attach(draftKey, attachments, count, pickComposerFiles)
})
