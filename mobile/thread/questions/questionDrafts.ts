import { scopedThreadKey, scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { PendingQuestion } from "../../feed/requests/pendingRequests"
import {
  isPendingUserInputOptionSelected,
  type PendingUserInputDraft,
  questionOptionValue
} from "../../feed/requests/questionAnswerDrafts"
import { keptName } from "../../kept/keptStore"
import { recordThreadSendRejection } from "../../outbox/delivery/deliveryCells"
import { type ComposerDraft, composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { textOutOfPlace, withSettings, withText } from "../../outbox/drafts/draftChanges"
import { questionDraftPrefix } from "../../outbox/drafts/draftKeys"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import { showTopToast } from "../../theme/overlays/topToast"

// Each question of the agent has a field of its own, which outlasts the app like any other: what was typed and ticked,
// and the files that go along.

export const questionDraftKey = (
  thread: ScopedThreadRef,
  requestId: ApprovalRequestId,
  questionId: string
): string => questionDraftPrefix(thread) + encodeURIComponent(JSON.stringify([requestId, questionId]))

/** The key for the question that the user has reached in a request. */
export const questionPageName = (
  { environmentId, threadId }: ScopedThreadRef,
  requestId: ApprovalRequestId
): string => keptName(environmentId, "question-page", threadId, requestId)

/** Which question is answered in this field. Null for any other field. */
export const questionOfDraft = (
  thread: ScopedThreadRef,
  key: string
): { readonly requestId: string; readonly questionId: string } | null => {
  const prefix = questionDraftPrefix(thread)
  if (!key.startsWith(prefix)) return null
  const [requestId, questionId] = JSON.parse(decodeURIComponent(key.slice(prefix.length)))
  return { requestId, questionId }
}

/** What the user did to answer a question, as rules read it. */
export const answerDraftOf = ({
  attachments,
  selectedOptionValues,
  text
}: ComposerDraft): PendingUserInputDraft => ({
  customAnswer: text,
  ...(selectedOptionValues && { selectedOptionValues }),
  attachmentCount: attachments.length
})

export const changeQuestionDraft = (
  key: string,
  next: (draft: PendingUserInputDraft) => PendingUserInputDraft
): void =>
  composerDrafts.change((drafts) => {
    const { customAnswer = "", selectedOptionValues } = next(answerDraftOf(composerDraftOf(drafts, key)))
    return withSettings(withText(drafts, key, customAnswer), key, { selectedOptionValues })
  })

const TOLD_MS = 3000

/** Requests that the user closes without an answer. The thread may show their end before the computer confirms it. */
export const requestsClosedByUser = new Set<string>()

/** What was ticked, as the user read it. */
export const chosenLabels = (question: PendingQuestion, draft: ComposerDraft): ReadonlyArray<string> =>
  question.options
    .filter((option) =>
      isPendingUserInputOptionSelected(question, answerDraftOf(draft), questionOptionValue(option))
    )
    .map(({ label }) => label.trim())

/**
 * Puts an answer that the agent did not get into the conversation's own field, with its files. `questions` are those
 * that were asked together, as far as they are known: one of several answers says nothing without its question. Ticks
 * that were never sent are dropped.
 */
export const returnAnswer = (
  thread: ScopedThreadRef,
  key: string,
  questions: ReadonlyArray<PendingQuestion>
): void => {
  const fieldKey = scopedThreadKey(thread.environmentId, thread.threadId)
  const draft = getComposerDraftSnapshot(key)
  const question = questions.find(({ id }) => id === questionOfDraft(thread, key)?.questionId)
  const answer = textOutOfPlace(
    question === undefined ? draft : { ...draft, selectedOptionValues: chosenLabels(question, draft) }
  )
  const hasFiles = draft.attachments.length > 0 || draft.reading !== undefined
  const isMeant = draft.text.trim() !== "" || hasFiles || draft.submission !== undefined
  if (!isMeant || (answer === "" && !hasFiles)) return void clearComposerDraft(key)
  const asked = question !== undefined && questions.length > 1 ? question.question.trim() : ""
  composerDrafts.move(key, fieldKey, `${asked}\n${answer}`.trim())
  // A user who closed the request did not want to send anything, and is only told where her text is.
  if (requestsClosedByUser.has(scopedRequestKey(thread, questionOfDraft(thread, key)?.requestId ?? "")))
    showTopToast("你的回答放在输入框里", TOLD_MS)
  else recordThreadSendRejection(fieldKey, "提问已经结束，你的回答放在输入框里。")
}
