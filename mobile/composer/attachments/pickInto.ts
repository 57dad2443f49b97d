import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { letGoOfPhotograph } from "../../outbox/attachments/awaitedPhotograph"
import { attachmentForComputer, type DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  type AttachmentRoom,
  type PickedAttachments,
  tooManyAttachments
} from "../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { fieldAwaiting, mergeComposerDraftContent, withoutReading } from "../../outbox/drafts/draftChanges"
import { uuidv4 } from "../../persistence/identifiers"
import { holdRestart } from "../../platform/device/unfinishedWork"
import { showAlert } from "../../platform/screen/alerts"
import { showTopToast } from "../../theme/overlays/topToast"

// Files may take long to read, and their question may move meanwhile: from the phone into a case, or into another draft. So its draft
// names the files that it awaits, and they are added where that name stands once they are there.

/** Adds files to the field for which they were chosen, and answers with how many did not fit any more. */
type Add = (attachments: ReadonlyArray<DraftComposerAttachment>) => number

interface Reading {
  readonly giveUp: () => void
  readonly end: Promise<void>
}

/** Files that are being read, by the name that their draft has for them. */
const readings = new Map<string, Reading>()

const readingsFor = (draftKey: string): ReadonlyArray<Reading> =>
  (getComposerDraftSnapshot(draftKey).reading ?? []).flatMap((name) => readings.get(name) ?? [])

/** Whether files are being read that were chosen for the question in this field. It may still be empty, and can't be sent yet. */
export const isPickingFor = (draftKey: string): boolean =>
  getComposerDraftSnapshot(draftKey).reading !== undefined

const untilRead = (all: ReadonlyArray<Reading>): Promise<unknown> => Promise.all(all.map(({ end }) => end))

/** Resolves once no more files are being read for the question in this field. */
export const untilPicked = async (draftKey: string): Promise<void> => {
  while (readingsFor(draftKey).length > 0) await untilRead(readingsFor(draftKey))
}

/** Stops waiting for what was chosen first: a cloud drive may take forever to hand out a file, and others wait behind it. */
export const giveUpPicking = (draftKey: string): void => readingsFor(draftKey)[0]?.giveUp()

/** The field that files were chosen for. The phone and computers have different ones, even for the same question. */
const fieldOf = (draftKey: string) => ({
  draftKey,
  isForPhone: getComposerDraftSnapshot(draftKey).project === undefined
})
type Field = ReturnType<typeof fieldOf>

/** Adds files to the question that awaits them under this name. Null if it was deleted, and nobody wants them. */
const addToQuestion = (
  name: string,
  chosenFor: Field,
  add: Add,
  attachments: ReadonlyArray<DraftComposerAttachment>
): number | null => {
  const drafts = appAtomRegistry.get(composerDraftsAtom)
  const draftKey = fieldAwaiting(drafts, name)
  if (draftKey === undefined) return null
  const now = fieldOf(draftKey)
  if (now.draftKey === chosenFor.draftKey && now.isForPhone === chosenFor.isForPhone) return add(attachments)
  composerDrafts.change(() =>
    mergeComposerDraftContent(drafts, draftKey, {
      text: "",
      attachments: attachments.map(attachmentForComputer)
    })
  )
  return 0
}

const forget = (picked: PickedAttachments): Promise<void> => {
  scheduleUnusedComposerAttachmentCleanup(picked.attachments)
  return letGoOfPhotograph(picked)
}

/** Adds the picked files to their question, and tells the user why one is missing. */
const take = async (
  room: AttachmentRoom,
  picking: Promise<PickedAttachments>,
  givenUp: Promise<null>,
  add: (attachments: PickedAttachments["attachments"]) => number | null
): Promise<void> => {
  const picked = await Promise.race([picking, givenUp])
  if (picked === null) return void picking.then(forget, () => undefined)
  const refused = add(picked.attachments)
  if (refused === null) return forget(picked)
  const reasons = [
    ...(picked.error === null ? [] : [picked.error]),
    ...(refused > 0 ? [tooManyAttachments(room, picked.attachments.slice(-refused))] : [])
  ]
  if (reasons.length > 0) showAlert(room.failureTitle ?? "无法添加附件", reasons.join("\n"))
  await letGoOfPhotograph(picked)
}

const readInto = async (
  draftKey: string,
  room: AttachmentRoom,
  picking: Promise<PickedAttachments>,
  add: Add
): Promise<void> => {
  const [name, chosenFor] = [uuidv4(), fieldOf(draftKey)]
  const [givenUp, end] = [Promise.withResolvers<null>(), Promise.withResolvers<void>()]
  const mayRestart = holdRestart("正在读取的附件")
  readings.set(name, { giveUp: () => givenUp.resolve(null), end: end.promise })
  composerDrafts.change((drafts) =>
    mergeComposerDraftContent(drafts, draftKey, { text: "", attachments: [], reading: [name] })
  )
  try {
    await take(room, picking, givenUp.promise, (picked) => addToQuestion(name, chosenFor, add, picked))
  } finally {
    composerDrafts.change((drafts) => withoutReading(drafts, name))
    readings.delete(name)
    mayRestart()
    end.resolve()
  }
}

/** Has the user choose files for a draft, from one picker at a time. */
export const pickInto = async (
  draftKey: string,
  room: AttachmentRoom,
  pick: (room: AttachmentRoom) => Promise<PickedAttachments>,
  add: Add
): Promise<void> => {
  if (isPickingFor(draftKey)) return showTopToast("前面选的附件还没读完，请稍后再添加", 4000)
  // The browser opens its dialog only right after the press: nothing is waited for before that.
  await readInto(draftKey, room, pick(room), add)
}

/** Reads pictures that were pasted into a draft. They come behind other files that are still being read for it. */
export const pasteInto: typeof pickInto = (draftKey, room, pick, add) =>
  readInto(
    draftKey,
    room,
    untilRead(readingsFor(draftKey)).then(() => pick(room)),
    add
  )
