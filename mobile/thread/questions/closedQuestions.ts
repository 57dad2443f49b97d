import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { entryOf } from "@quarnix/shared/entryOf"
import { environmentShell } from "../../connection/environmentShells"
import {
  derivePendingRequests,
  type PendingQuestion,
  userInputHistory
} from "../../feed/requests/pendingRequests"
import { resolvePendingUserInputAnswer } from "../../feed/requests/questionAnswerDrafts"
import { getQuestionAnswerText } from "../../feed/worklog/questionAnswers"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { environmentThreadDetails } from "../../outbox/delivery/environmentThreadDetails"
import type { ComposerDraft } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { questionDraftPrefix } from "../../outbox/drafts/draftKeys"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import {
  answerDraftOf,
  chosenLabels,
  questionDraftKey,
  questionOfDraft,
  returnAnswer
} from "./questionDrafts"
import { answeredAfter, answeredAfterAtom } from "./userInputAnswers"

/** Computers tell that a question is closed a moment before they tell how it was answered. */
const ANSWER_FOLLOWS_WITHIN_MS = 5000

/** Whether the thread surely waits for no answer. The list of conversations says at least that. */
const waitsForNone = ({ environmentId, threadId }: ScopedThreadRef): boolean => {
  const { snapshot, status } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
  return status === "live" && recordIn(snapshot?.threads ?? [], threadId)?.hasPendingUserInput === false
}

/** What was asked in a request, also after its end. */
const questionsIn = (
  { activities }: OrchestrationThread,
  requestId: string | undefined
): ReadonlyArray<PendingQuestion> =>
  derivePendingRequests(activities.filter(({ kind }) => kind === "user-input.requested")).userInputs.find(
    (asked) => asked.requestId === requestId
  )?.questions ?? []

/** Whether the agent got exactly the options that were ticked here. A colleague may have given another answer. */
const isChoiceGiven = (question: PendingQuestion | undefined, draft: ComposerDraft, given: string): boolean =>
  (question === undefined
    ? [draft.selectedOptionValues]
    : [resolvePendingUserInputAnswer(question, answerDraftOf(draft)), chosenLabels(question, draft)]
  ).some((chosen) => getQuestionAnswerText(chosen) === given)

/** Whether only ticks were sent. After a new start of the app they count as arrived, because nothing says otherwise. */
const isTickOnItsWay = ({ attachments, submission, text }: ComposerDraft): boolean =>
  submission === "sent" && text.trim() === "" && attachments.length === 0

/**
 * What became of a field whose question is closed. Null while it may still be open; "not told" while the computer may yet
 * name the answer that was sent from here.
 */
const endOf = (
  thread: ScopedThreadRef,
  data: OrchestrationThread,
  key: string
): "given" | "not given" | "not told" | null => {
  const question = questionOfDraft(thread, key)
  if (question === null) return null
  const { activities } = data
  const { questionId, requestId } = question
  const isOpen = derivePendingRequests(activities).userInputs.some((open) =>
    open.questions.some(({ id }) => questionDraftKey(thread, open.requestId, id) === key)
  )
  const history = userInputHistory(activities, requestId)
  if (isOpen || (history === null && !waitsForNone(thread))) return null
  const draft = getComposerDraftSnapshot(key)
  // The user may still be choosing the file, and choose none.
  if (draft.reading !== undefined && draft.text === "" && draft.attachments.length === 0) return null
  if (history === null) return isTickOnItsWay(draft) ? "given" : "not given"
  const { answers, failedAnswers, names } = history
  if (answers === null) {
    // It is not known yet whether the answer from here has closed the question, or came too late.
    if (answeredAfter(thread, requestId) === failedAnswers) return null
    if (failedAnswers > 0 || draft.submission !== "sent") return "not given"
    return isTickOnItsWay(draft) ? "given" : "not told"
  }
  const words = draft.text.trim()
  const given = getQuestionAnswerText(entryOf(answers, questionId))
  const asked = questionsIn(data, requestId).find(({ id }) => id === questionId)
  const isGiven =
    draft.reading === undefined &&
    (words === ""
      ? draft.selectedOptionValues === undefined || isChoiceGiven(asked, draft, given)
      : // The options that were ticked stand above the words.
        `\n${given}`.endsWith(`\n${words}`)) &&
    draft.attachments.every(({ uploadedAttachmentId: id }) => id !== undefined && names(id))
  return isGiven ? "given" : "not given"
}

/** For how long each field has waited to hear of its answer, while the computer was there to tell it. */
class AwaitedAnswers {
  readonly #timers = new Map<string, ReturnType<typeof setTimeout>>()
  readonly #overdue = new Set<string>()
  readonly #onOverdue: () => void

  constructor(onOverdue: () => void) {
    this.#onOverdue = onOverdue
  }

  isOverdue(key: string): boolean {
    if (!this.#timers.has(key)) {
      const giveUp = () => {
        this.#overdue.add(key)
        this.#onOverdue()
      }
      this.#timers.set(key, setTimeout(giveUp, ANSWER_FOLLOWS_WITHIN_MS))
    }
    return this.#overdue.has(key)
  }

  beginAnew(): void {
    this.#timers.forEach((timer) => clearTimeout(timer))
    this.#timers.clear()
    this.#overdue.clear()
  }
}

const settleAll = async (thread: ScopedThreadRef, awaited: AwaitedAnswers): Promise<void> => {
  await composerDrafts.ensureLoaded().catch(() => undefined)
  // What the phone remembers of a thread can be older than its questions.
  const { data, status } = appAtomRegistry.get(environmentThreadDetails.stateAtom(thread))
  if (data === undefined || status !== "live") return awaited.beginAnew()
  for (const key of Object.keys(appAtomRegistry.get(composerDraftsAtom))) {
    const end = endOf(thread, data, key)
    if (end === "given") scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
    if (end === "not given" || (end === "not told" && awaited.isOverdue(key)))
      returnAnswer(thread, key, questionsIn(data, questionOfDraft(thread, key)?.requestId))
  }
}

/** How many files are in the fields of a thread's questions. */
const questionFileCountAtom = threadFamily("question-file-count", (get, thread) => {
  const prefix = questionDraftPrefix(thread)
  return Object.entries(get(composerDraftsAtom)).flatMap(([key, { attachments }]) =>
    key.startsWith(prefix) ? attachments : []
  ).length
})

/**
 * Empties the fields of questions that are no longer asked, for as long as a conversation is open. What the agent did not get
 * stays with the user. Call the result to stop.
 */
export const settleClosedQuestions = (thread: ScopedThreadRef): (() => void) => {
  const settle = () => void settleAll(thread, awaited)
  const awaited = new AwaitedAnswers(settle)
  const ends = [
    appAtomRegistry.subscribe(environmentThreadDetails.stateAtom(thread), settle, { immediate: true }),
    appAtomRegistry.subscribe(answeredAfterAtom, settle),
    // The user may still be choosing a file when somebody else answers the question.
    appAtomRegistry.subscribe(questionFileCountAtom(thread), settle)
  ]
  return () => {
    ends.forEach((end) => end())
    awaited.beginAnew()
  }
}
