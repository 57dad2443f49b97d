import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { logFailure } from "@quarnix/shared/logFailure"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { type ComposerDrafts, composerDraftOf } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { joinedTexts, withAttachments, withDraft, withText } from "../../outbox/drafts/draftChanges"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import { keepInSight } from "../../outbox/drafts/openQuestions"
import { beginQuestionIn } from "../../outbox/drafts/questions"
import { uuidv4 } from "../../persistence/identifiers"
import type { QuickAttachment } from "../attachments/quickAttachment"
import type { QuickAttachments } from "../attachments/quickAttachments"
import { sentFromField, sentQuestionKey } from "../conversation/quickDraftKeys"
import { hasQuickTurn } from "../store/quickConversations"

// A question leaves its field for the database of the conversations. Until it is there, it waits in a draft of its own,
// which names the turn that it becomes. If the app ends in between, its next start looks for that turn in the database.

/** The keys of the drafts that this process is sending. */
const sending = new Set<string>()

/** Puts the question back into its field, before the text that was written there since. */
const withQuestionBack = (drafts: ComposerDrafts, questionKey: string, draftKey: string): ComposerDrafts => {
  const { [questionKey]: question, ...others } = drafts
  if (question === undefined) return drafts
  const back = withText(others, draftKey, joinedTexts(question.text, composerDraftOf(others, draftKey).text))
  const ids = new Set(question.attachments.map(({ id }) => id))
  return withAttachments(back, draftKey, (held) =>
    ids.size === 0 ? held : [...question.attachments, ...held.filter(({ id }) => !ids.has(id))]
  )
}

/**
 * Puts the question back, and returns the key of the field that has it now. That is a new field if the lawyer has chosen a case
 * in the old one since.
 */
const putBack = (questionKey: string, draftKey: string): string => {
  const isForPhone = getComposerDraftSnapshot(draftKey).project === undefined
  const field = isForPhone ? draftKey : beginQuestionIn(null)
  composerDrafts.change((drafts) => withQuestionBack(drafts, questionKey, field))
  return field
}

const forget = (questionKey: string) =>
  scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(questionKey))

interface FieldOfQuestion {
  readonly draftKey: string
  readonly own: Pick<QuickAttachments, "restore" | "take">
}

/**
 * Empties the field at once, and calls `send` when the question is safe on the disk. `send` resolves to whether the question was
 * accepted. If not, the question is put back into the field.
 */
export const sendFromField = async (
  { draftKey, own }: FieldOfQuestion,
  { attachments, text }: { readonly text: string; readonly attachments: ReadonlyArray<QuickAttachment> },
  send: (turnId: string) => Promise<boolean>
): Promise<void> => {
  const turnId = uuidv4()
  const questionKey = sentQuestionKey(draftKey, turnId)
  sending.add(questionKey)
  composerDrafts.change((drafts) =>
    withDraft(withText(drafts, draftKey, ""), questionKey, {
      text,
      attachments: attachments.map(({ picked }) => picked)
    })
  )
  own.take(attachments)
  // If the disk is full, the question is sent all the same.
  await composerDrafts.changeNow((drafts) => drafts).catch(() => undefined)
  if (await send(turnId)) forget(questionKey)
  else {
    const field = putBack(questionKey, draftKey)
    if (field === draftKey) own.restore(attachments)
    keepInSight(field)
  }
  sending.delete(questionKey)
}

/**
 * To be called when the app starts. A question that was being sent when the app ended is either in its conversation, or is put
 * back into its field.
 */
export const settleQuestionsOnTheirWay = async (): Promise<void> => {
  await composerDrafts.ensureLoaded()
  for (const questionKey of Object.keys(appAtomRegistry.get(composerDraftsAtom))) {
    const sent = sentFromField(questionKey)
    if (sent === null || sending.has(questionKey)) continue
    const hasArrived = await hasQuickTurn(sent.turnId).catch((error: unknown) => {
      logFailure("[quick-chat] could not look for a question that was being sent", error)
      return false
    })
    if (hasArrived === true) forget(questionKey)
    if (hasArrived === false) keepInSight(putBack(questionKey, sent.draftKey))
  }
}
