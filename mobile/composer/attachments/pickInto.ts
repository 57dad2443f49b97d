import { onceAtATime } from "../../connection/underWay"
import { letGoOfPhotograph } from "../../outbox/attachments/awaitedPhotograph"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  type AttachmentRoom,
  type PickedAttachments,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { showAlert } from "../../platform/screen/alerts"
import { pickingName } from "./pickingName"

/** By draft key: stops waiting for the file that was chosen. */
const waiting = new Map<string, () => void>()

/** Stops waiting for a chosen file: a cloud drive may take forever to hand it out. */
export const giveUpPicking = (draftKey: string): void => waiting.get(draftKey)?.()

/**
 * Has the user choose files for a draft, from one picker at a time, and says why something is not there. `add` answers with
 * how many did not fit any more.
 */
export const pickInto = (
  draftKey: string,
  room: AttachmentRoom,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  add: (attachments: ReadonlyArray<DraftComposerAttachment>) => number
): Promise<unknown> =>
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  onceAtATime(pickingName(draftKey), async () => {
    const picking = pick(room)
    const givenUp = new Promise<null>((resolve) => waiting.set(draftKey, () => resolve(null)))
    const picked = await Promise.race([picking, givenUp]).finally(() => waiting.delete(draftKey))
    if (picked === null) {
      const forget = (late: PickedAttachments) => {
        scheduleUnusedComposerAttachmentCleanup(late.attachments)
        return letGoOfPhotograph(late)
      }
      return void picking.then(forget, () => undefined)
    }
    const refused = add(picked.attachments)
    const reasons = [
      ...(picked.error === null ? [] : [picked.error]),
      ...(refused > 0 ? [tooManyAttachments(room, picked.attachments.slice(-refused))] : [])
    ]
    if (reasons.length > 0) showAlert("无法添加附件", reasons.join("\n"))
    await letGoOfPhotograph(picked)
  })
