import { pickPasted } from "../../composer/attachments/attachToDraft"
import { pasteInto, pickInto } from "../../composer/attachments/pickInto"
import { photographedField } from "../../outbox/attachments/awaitedPhotograph"
import {
  type AttachmentRoom,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments
} from "../../outbox/attachments/pickAttachments"
import { quickAttachmentRoom } from "../attachments/quickAttachment"
import type { QuickAttachments } from "../attachments/quickAttachments"

/** Has the user choose what a question is about. `count` is how many it has already. */
const attach = (
  draftKey: string,
  { add }: Pick<QuickAttachments, "add">,
  count: number,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  into = pickInto
): Promise<unknown> => into(draftKey, quickAttachmentRoom(count), pick, add)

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

export const pasteQuickly = (
  draftKey: string,
  attachments: Pick<QuickAttachments, "add">,
  count: number,
  uris: ReadonlyArray<string>
): Promise<unknown> => attach(draftKey, attachments, count, (room) => pickPasted(uris, room), pasteInto)
