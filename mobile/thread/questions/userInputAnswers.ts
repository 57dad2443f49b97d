import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { UserInputAttachments } from "@quarnix/contracts/orchestration/turnInputs"
import * as Atom from "effect/reactivity/Atom"
import { askThread, commandThread } from "../../connection/askThread"
import { serverEnvironment } from "../../connection/environmentServers"
import { threadEnvironment } from "../../connection/environmentThreads"
import { mayHaveArrived, succeededOrAlert } from "../../connection/succeededOrAlert"
import { onceAtATime, useIsUnderWay } from "../../connection/underWay"
import type { PendingUserInput } from "../../feed/requests/pendingRequests"
import {
  buildPendingUserInputAnswers,
  type PendingUserInputDraft
} from "../../feed/requests/questionAnswerDrafts"
import { keptValues } from "../../kept/keptValues"
import { composerAttachmentUploadsAtom } from "../../outbox/attachments/attachmentUploadCells"
import { type DraftComposerAttachment, withSentTo } from "../../outbox/attachments/draftAttachment"
import { composerAttachmentUploadBlockReason } from "../../outbox/attachments/uploadRules"
import { environmentThreadDetails } from "../../outbox/delivery/environmentThreadDetails"
import { type ComposerDrafts, composerDraftOf } from "../../outbox/drafts/composerDraft"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { withAttachments, withSettings } from "../../outbox/drafts/draftChanges"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { showAlert } from "../../platform/screen/alerts"
import { pendingRequestsAtom } from "../threadAtoms"
import {
  answerDraftOf,
  questionDraftKey,
  questionPageName,
  requestsClosedByUser,
  returnAnswer
} from "./questionDrafts"

/**
 * For each request, how many of its answers had failed when the last one was given, or the request was closed. The screen does
 * not wait for the computer to say that the request is resolved. After one more failure, the agent still waits.
 */
export const answeredAfterAtom = Atom.make<ReadonlyMap<string, number>>(new Map<string, number>()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:user-input-answered")
)

const setAnsweredAfter = (key: string, failedAnswers: number | null) =>
  appAtomRegistry.update(answeredAfterAtom, (all) => {
    const next = new Map(all)
    if (failedAnswers === null) next.delete(key)
    else next.set(key, failedAnswers)
    return next
  })

/** How many answers to a request had failed when the last one was given here. Undefined when none was. */
export const answeredAfter = (thread: ScopedThreadRef, requestId: string): number | undefined =>
  appAtomRegistry.get(answeredAfterAtom).get(scopedRequestKey(thread, requestId))

/** The oldest request with questions that has not been answered here. */
export const openUserInputAtom = threadFamily("open-user-input", (get, thread): PendingUserInput | null => {
  const answered = get(answeredAfterAtom)
  const isOpen = ({ failedAnswers, requestId }: PendingUserInput) =>
    answered.get(scopedRequestKey(thread, requestId)) !== failedAnswers
  return get(pendingRequestsAtom(thread)).userInputs.find(isOpen) ?? null
})

/** What was answered so far in that request, by the id of the question. */
export const userInputDraftsAtom = threadFamily(
  "user-input-drafts",
  (get, thread): Readonly<Record<string, PendingUserInputDraft>> => {
    const { environmentId } = thread
    const capabilities =
      get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities ?? null
    const drafts = get(composerDraftsAtom)
    const states = get(composerAttachmentUploadsAtom)
    const { questions = [], requestId } = get(openUserInputAtom(thread)) ?? {}
    return Object.fromEntries(
      questions.map(({ id }) => {
        const key = questionDraftKey(thread, requestId!, id)
        const draft = composerDraftOf(drafts, key)
        const { attachments, reading } = draft
        const isOnItsWay =
          attachments.length > 0 &&
          (capabilities?.questionAttachments !== true ||
            composerAttachmentUploadBlockReason({
              environmentId,
              attachments,
              capabilities,
              connected: true,
              states
            }) !== null)
        const attachmentsBlocked = isOnItsWay || reading !== undefined
        return [id, { ...answerDraftOf(draft), attachmentsBlocked }]
      })
    )
  }
)

/** Whether the answer to a request, or its dismissal, is on its way. */
export const useIsAnswering = (thread: ScopedThreadRef, requestId: ApprovalRequestId): boolean =>
  useIsUnderWay(scopedRequestKey(thread, requestId))

/** The files of an answer as the computer knows them. Null while one of them is not there yet. */
const sentAttachments = (
  { environmentId }: ScopedThreadRef,
  attachments: ReadonlyArray<DraftComposerAttachment>
): UserInputAttachments[string] | null => {
  const sent = attachments.flatMap(
    ({ mimeType, name, sizeBytes, type, uploadedAttachmentId, uploadEnvironmentId }) =>
      uploadedAttachmentId === undefined || uploadEnvironmentId !== environmentId
        ? []
        : [{ type, id: uploadedAttachmentId, name, mimeType, sizeBytes }]
  )
  return sent.length === attachments.length ? (sent as UserInputAttachments[string]) : null
}

/** Whether a request still waits. Not once it was answered or gave way to another, though its card may still be drawn. */
const isAsked = (thread: ScopedThreadRef, requestId: ApprovalRequestId): boolean =>
  appAtomRegistry.get(openUserInputAtom(thread))?.requestId === requestId

const markAsSent = async (thread: ScopedThreadRef, keys: ReadonlyArray<string>): Promise<void> => {
  const { updatedAt } = appAtomRegistry.get(environmentThreadDetails.detailAtom(thread)) ?? {}
  const sentTo = { threadId: thread.threadId, ...(updatedAt && { after: updatedAt }) }
  const marked = (attachments: ReadonlyArray<DraftComposerAttachment>) =>
    attachments.length === 0 ? attachments : attachments.map((each) => withSentTo(each, sentTo))
  const mark = (drafts: ComposerDrafts) =>
    keys.reduce(
      (next, key) => withSettings(withAttachments(next, key, marked), key, { submission: "sent" }),
      drafts
    )
  await composerDrafts.changeNow(mark).catch(() => undefined)
}

/** Sends the answers to a request. Does nothing until every question has one. */
export const submitUserInput = async (
  thread: ScopedThreadRef,
  { failedAnswers, questions, requestId }: PendingUserInput
): Promise<void> => {
  if (!isAsked(thread, requestId)) return
  const key = scopedRequestKey(thread, requestId)
  const answers = buildPendingUserInputAnswers(questions, appAtomRegistry.get(userInputDraftsAtom(thread)))
  if (answers === null) return
  const attachmentsByQuestionId: Record<string, UserInputAttachments[string]> = {}
  const keys = questions.map(({ id }) => questionDraftKey(thread, requestId, id))
  for (const [index, { id }] of questions.entries()) {
    const { attachments } = getComposerDraftSnapshot(keys[index]!)
    const sent = sentAttachments(thread, attachments)
    if (sent === null) {
      return showAlert("附件尚未准备好", "请等待上传完成，或重试失败的上传。")
    }
    if (sent.length > 0) attachmentsByQuestionId[id] = sent
  }
  const files = Object.keys(attachmentsByQuestionId).length > 0 && { attachmentsByQuestionId }
  await onceAtATime(key, async () => {
    setAnsweredAfter(key, failedAnswers)
    // From now on the conversation may show the answers, also if no reply comes, or the app ends before.
    await markAsSent(thread, keys)
    const result = await commandThread(thread, threadEnvironment.respondToUserInput, {
      requestId,
      answers,
      ...files
    })
    if (succeededOrAlert(result, "提交失败", "答案没有送达电脑，请重试。"))
      return keptValues.forget(questionPageName(thread, requestId))
    if (!mayHaveArrived(result))
      for (const each of keys) updateComposerDraftSettings(each, { submission: "refused" })
    setAnsweredAfter(key, null)
  })
}

export const dismissUserInput = async (
  thread: ScopedThreadRef,
  { failedAnswers, questions, requestId }: PendingUserInput
): Promise<void> => {
  if (!isAsked(thread, requestId)) return
  const key = scopedRequestKey(thread, requestId)
  const keys = questions.map(({ id }) => questionDraftKey(thread, requestId, id))
  await onceAtATime(key, async () => {
    requestsClosedByUser.add(key)
    // Ticks that could not be sent before are given up with the question.
    for (const each of keys) updateComposerDraftSettings(each, { submission: undefined })
    const isClosed = await askThread(
      thread,
      threadEnvironment.dismissUserInput,
      { requestId },
      "未能关闭提问"
    )
    if (!isClosed) return void requestsClosedByUser.delete(key)
    setAnsweredAfter(key, failedAnswers)
    keptValues.forget(questionPageName(thread, requestId))
    for (const each of keys) returnAnswer(thread, each, questions)
  })
}
