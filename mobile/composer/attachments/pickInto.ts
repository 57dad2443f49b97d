import { onceAtATime } from "../../connection/underWay"
import { letGoOfPhotograph } from "../../outbox/attachments/awaitedPhotograph"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  type AttachmentRoom,
  type PickedAttachments,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withReplacedAttachments } from "../../outbox/drafts/draftChanges"
import { showAlert } from "../../platform/screen/alerts"
import { pickingName } from "./pickingName"

/** Adds files to a question, and answers with how many did not fit any more. */
type Add = (attachments: ReadonlyArray<DraftComposerAttachment>) => number

/** The question for which files were chosen. */
interface Question {
  readonly draftKey: string
  /** The beginning that another screen wrote for it. It tells the question from others that were begun in the same field. */
  readonly begunWith: string | undefined
  readonly add: Add
}

interface Reading {
  question: Question
  readonly giveUp: () => void
  readonly end: Promise<void>
}

/** Files that are still being read, by the draft that waits for them. */
const readings = new Map<string, Reading>()

const beginningIn = (draftKey: string) => getComposerDraftSnapshot(draftKey).replaced?.by

const questionIn = (draftKey: string, add: Add): Question => ({
  draftKey,
  begunWith: beginningIn(draftKey),
  add
})

/** Whether another question was begun in the field since. The one before then waits out of sight. */
const isReplaced = ({ begunWith, draftKey }: Question): boolean => {
  const now = beginningIn(draftKey)
  return now !== undefined && now !== begunWith
}

const addTo = (question: Question, attachments: ReadonlyArray<DraftComposerAttachment>): number => {
  if (!isReplaced(question)) return question.add(attachments)
  composerDrafts.change((drafts) => withReplacedAttachments(drafts, question.draftKey, attachments))
  return 0
}

/** Stops waiting for a chosen file: a cloud drive may take forever to hand it out. */
export const giveUpPicking = (draftKey: string): void => readings.get(draftKey)?.giveUp()

/**
 * To be called when a question moves to another field: files that are still being read for it are added there. Until then,
 * it cannot be sent from there either.
 */
export const movePicking = (from: string, to: string, add: Add): void => {
  const reading = readings.get(from)
  if (reading === undefined || reading.question.draftKey !== from || isReplaced(reading.question)) return
  reading.question = questionIn(to, add)
  readings.set(to, reading)
  void onceAtATime(pickingName(to), () => reading.end)
}

/** Has the user choose files for a draft, from one picker at a time, and says why something is not there. */
export const pickInto = (
  draftKey: string,
  room: AttachmentRoom,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  add: Add
): Promise<unknown> =>
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  onceAtATime(pickingName(draftKey), async () => {
    const picking = pick(room)
    const givenUp = Promise.withResolvers<null>()
    const end = Promise.withResolvers<void>()
    const reading: Reading = {
      question: questionIn(draftKey, add),
      giveUp: () => givenUp.resolve(null),
      end: end.promise
    }
    readings.set(draftKey, reading)
    try {
      const picked = await Promise.race([picking, givenUp.promise])
      if (picked === null) {
        const forget = (late: PickedAttachments) => {
          scheduleUnusedComposerAttachmentCleanup(late.attachments)
          return letGoOfPhotograph(late)
        }
        return void picking.then(forget, () => undefined)
      }
      const refused = addTo(reading.question, picked.attachments)
      const reasons = [
        ...(picked.error === null ? [] : [picked.error]),
        ...(refused > 0 ? [tooManyAttachments(room, picked.attachments.slice(-refused))] : [])
      ]
      if (reasons.length > 0) showAlert("无法添加附件", reasons.join("\n"))
      await letGoOfPhotograph(picked)
    } finally {
      for (const [key, each] of readings) if (each === reading) readings.delete(key)
      end.resolve()
    }
  })
