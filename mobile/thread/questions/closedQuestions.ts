import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { recordIn } from "@quarnix/client-runtime/state/places"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { entryOf } from "@quarnix/shared/entryOf"
import { environmentShell } from "../../connection/environmentShells"
import { derivePendingRequests, userInputHistory } from "../../feed/requests/pendingRequests"
import { getQuestionAnswerText } from "../../feed/worklog/questionAnswers"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { environmentThreadDetails } from "../../outbox/delivery/threadCreation"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { clearComposerDraft } from "../../outbox/drafts/draftOperations"
import { questionDraftKey, questionOfDraft, returnAnswer } from "./questionDrafts"
import { answeredAfter, answeredAfterAtom } from "./userInputAnswers"

/** The list of conversations says at least whether one waits for any answer. */
const waitsForNone = ({ environmentId, threadId }: ScopedThreadRef): boolean => {
  const { snapshot, status } = appAtomRegistry.get(environmentShell.stateValueAtom(environmentId))
  return status === "live" && recordIn(snapshot?.threads ?? [], threadId)?.hasPendingUserInput === false
}

/** What became of a field whose question is closed. Null while it may still be open. */
const endOf = (
  thread: ScopedThreadRef,
  { activities }: OrchestrationThread,
  key: string
): "given" | "not given" | null => {
  const question = questionOfDraft(thread, key)
  if (question === null) return null
  const { questionId, requestId } = question
  const isOpen = derivePendingRequests(activities).userInputs.some((open) =>
    open.questions.some(({ id }) => questionDraftKey(thread, open.requestId, id) === key)
  )
  const history = userInputHistory(activities, requestId)
  if (isOpen || (history === null && !waitsForNone(thread))) return null
  if (history === null) return "not given"
  const { answers, failedAnswers, names } = history
  // An answer from here may be among them. It may also have come too late.
  if (answers === null) return answeredAfter(thread, requestId) === failedAnswers ? null : "not given"
  const { attachments, text } = getComposerDraftSnapshot(key)
  const words = text.trim()
  const isGiven =
    // What was ticked stands above them.
    (words === "" || `\n${getQuestionAnswerText(entryOf(answers, questionId))}`.endsWith(`\n${words}`)) &&
    attachments.every(({ uploadedAttachmentId: id }) => id !== undefined && names(id))
  return isGiven ? "given" : "not given"
}

const settleAll = async (thread: ScopedThreadRef): Promise<void> => {
  await composerDrafts.ensureLoaded().catch(() => undefined)
  // What the phone remembers of a thread can be older than its questions.
  const { data, status } = appAtomRegistry.get(environmentThreadDetails.stateAtom(thread))
  if (data === undefined || status !== "live") return
  for (const key of Object.keys(appAtomRegistry.get(composerDraftsAtom))) {
    const end = endOf(thread, data, key)
    if (end === "given") scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
    if (end === "not given") returnAnswer(thread, key)
  }
}

/**
 * Empties the fields of questions that are no longer asked, for as long as a conversation is open. What the agent did not
 * get stays with the user. The result ends that.
 */
export const settleClosedQuestions = (thread: ScopedThreadRef): (() => void) => {
  const settle = () => void settleAll(thread)
  const ends = [
    appAtomRegistry.subscribe(environmentThreadDetails.stateAtom(thread), settle, { immediate: true }),
    appAtomRegistry.subscribe(answeredAfterAtom, settle)
  ]
  return () => ends.forEach((end) => end())
}
