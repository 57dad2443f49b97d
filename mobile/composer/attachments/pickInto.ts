import { onceAtATime, whenFree } from "../../connection/underWay"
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
  /**
   * The beginning that another screen wrote for it. It tells the question from others that were begun in the same field. Null
   * if the question was put aside, and others may begin as it did.
   */
  readonly begunWith: string | null | undefined
  readonly add: Add
}

interface Reading {
  question: Question
  readonly giveUp: () => void
  /** Lets go of the field in which the question stood, once that has moved to another one. */
  leave: () => void
  readonly end: Promise<void>
}

/** Files that are still being read. A field may wait for its own, and for those of a question that has moved there. */
const readings = new Set<Reading>()

const readingsFor = (draftKey: string): ReadonlyArray<Reading> =>
  [...readings].filter(({ question }) => question.draftKey === draftKey)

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

/** Stops waiting for chosen files: a cloud drive may take forever to hand one out. */
export const giveUpPicking = (draftKey: string): void =>
  readingsFor(draftKey).forEach(({ giveUp }) => giveUp())

/** Resolves once the file is there, or its question has moved to another field. */
const untilLeft = (reading: Reading): Promise<void> =>
  Promise.race([reading.end, new Promise<void>((resolve) => (reading.leave = resolve))])

/**
 * To be called when a question moves to another field: files that are still being read for it are added there. Until then,
 * it cannot be sent from there, and the next question can be sent from where it stood.
 */
export const movePicking = (from: string, to: string, add: Add): void => {
  for (const reading of readingsFor(from)) {
    if (isReplaced(reading.question)) continue
    reading.question = questionIn(to, add)
    reading.leave()
    const left = untilLeft(reading)
    void whenFree(pickingName(to), () => onceAtATime(pickingName(to), () => left))
  }
}

/** To be called when the question in a field is put aside for another one: files that are still being read stay with it. */
export const putPickingAside = (draftKey: string): void => {
  for (const reading of readingsFor(draftKey)) reading.question = { ...reading.question, begunWith: null }
}

/** Adds what is picked to its question, wherever that stands by then, and says why something is not there. */
const take = async (
  reading: Reading,
  room: AttachmentRoom,
  picking: Promise<PickedAttachments>,
  givenUp: Promise<null>
): Promise<void> => {
  const picked = await Promise.race([picking, givenUp])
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
}

/** Has the user choose files for a draft, from one picker at a time. */
export const pickInto = async (
  draftKey: string,
  room: AttachmentRoom,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  add: Add
): Promise<void> => {
  let taking: Promise<void> | undefined
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  await onceAtATime(pickingName(draftKey), () => {
    const picking = pick(room)
    const givenUp = Promise.withResolvers<null>()
    const end = Promise.withResolvers<void>()
    const reading: Reading = {
      question: questionIn(draftKey, add),
      giveUp: () => givenUp.resolve(null),
      leave: () => undefined,
      end: end.promise
    }
    readings.add(reading)
    taking = take(reading, room, picking, givenUp.promise).finally(() => {
      readings.delete(reading)
      end.resolve()
    })
    return untilLeft(reading)
  })
  await taking
}
