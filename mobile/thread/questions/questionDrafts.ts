import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { PendingUserInput } from "../../feed/requests/pendingRequests"
import type { PendingUserInputDraft } from "../../feed/requests/questionAnswerDrafts"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { type ComposerDraft, composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDrafts, composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { withSettings, withText } from "../../outbox/drafts/draftChanges"
import { removeComposerDraft } from "../../outbox/drafts/draftOperations"

// Each question of the agent has a field of its own, which outlasts the app like any other: what was typed and ticked,
// and the files that go along.

// Nothing after the computer's name may hold a colon: by the last one a field's computer is told.
const prefixOf = ({ environmentId, threadId }: ScopedThreadRef): string =>
  `${environmentId}:question-${encodeURIComponent(JSON.stringify(threadId))}-`

export const questionDraftKey = (
  thread: ScopedThreadRef,
  requestId: ApprovalRequestId,
  questionId: string
): string => prefixOf(thread) + encodeURIComponent(JSON.stringify([requestId, questionId]))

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

/** Those of questions that are no longer asked, as the computer itself says, go with their files. */
export const forgetClosedQuestions = async (
  thread: ScopedThreadRef,
  open: ReadonlyArray<Pick<PendingUserInput, "questions" | "requestId">>
): Promise<void> => {
  await composerDrafts.ensureLoaded().catch(() => undefined)
  const prefix = prefixOf(thread)
  const kept = new Set(
    open.flatMap(({ questions, requestId }) =>
      questions.map(({ id }) => questionDraftKey(thread, requestId, id))
    )
  )
  for (const key of Object.keys(appAtomRegistry.get(composerDraftsAtom))) {
    if (key.startsWith(prefix) && !kept.has(key))
      scheduleUnusedComposerAttachmentCleanup(removeComposerDraft(key))
  }
}
