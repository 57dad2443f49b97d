import { useAtomValue } from "@effect/atom-react/Hooks"
import { isRpcClientError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId, EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { threadEnvironment } from "../connection/environmentThreads"
import { succeededOrAlert } from "../connection/succeededOrAlert"
import { onceAtATime, useIsUnderWay } from "../connection/underWay"
import type { PendingUserInput } from "../feed/requests/pendingRequests"
import {
  buildPendingUserInputAnswers,
  type PendingUserInputDraft
} from "../feed/requests/questionAnswerDrafts"
import { showAlert } from "../platform/screen/alerts"
import { pendingRequestsAtom } from "./threadAtoms"

/** The user's work on the answer to one request. */
interface UserInputAnswer {
  /** By the id of the question. */
  readonly drafts: Readonly<Record<string, PendingUserInputDraft>>
  /**
   * How many answers had failed when this one was given, and null before that. The computer's word that the request is
   * resolved comes later, and is not waited for on the screen. After one more failure the agent still waits.
   */
  readonly givenAfter: number | null
}

const NO_ANSWER: UserInputAnswer = { drafts: {}, givenAfter: null }

/** By request. They outlast the screen, and end with the app. */
const answersAtom = Atom.make<Readonly<Record<string, UserInputAnswer>>>({}).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:user-input-answers")
)

const change = (
  environmentId: EnvironmentId,
  requestId: ApprovalRequestId,
  next: (answer: UserInputAnswer) => Partial<UserInputAnswer>
) => {
  const key = scopedRequestKey(environmentId, requestId)
  appAtomRegistry.update(answersAtom, (answers) => {
    const answer = answers[key] ?? NO_ANSWER
    return { ...answers, [key]: { ...answer, ...next(answer) } }
  })
}

/** The oldest request with questions that has not been answered here. */
export const openUserInputAtom = threadFamily("open-user-input", (get, thread): PendingUserInput | null => {
  const answers = get(answersAtom)
  const isOpen = ({ failedAnswers, requestId }: PendingUserInput) =>
    answers[scopedRequestKey(thread.environmentId, requestId)]?.givenAfter !== failedAnswers
  return get(pendingRequestsAtom(thread)).userInputs.find(isOpen) ?? null
})

export const useUserInputDrafts = (
  { environmentId }: ScopedThreadRef,
  requestId: ApprovalRequestId
): UserInputAnswer["drafts"] => {
  const key = scopedRequestKey(environmentId, requestId)
  return useAtomValue(answersAtom, (answers) => (answers[key] ?? NO_ANSWER).drafts)
}

export const changeUserInputDraft = (
  { environmentId }: ScopedThreadRef,
  requestId: ApprovalRequestId,
  questionId: string,
  next: (draft: PendingUserInputDraft | undefined) => PendingUserInputDraft
): void =>
  change(environmentId, requestId, ({ drafts }) => ({
    drafts: { ...drafts, [questionId]: next(drafts[questionId]) }
  }))

/** Whether the answer to a request, or its dismissal, is on its way. */
export const useIsAnswering = ({ environmentId }: ScopedThreadRef, requestId: ApprovalRequestId): boolean =>
  useIsUnderWay(scopedRequestKey(environmentId, requestId))

/** Does nothing until every question has an answer. */
export const submitUserInput = async (
  thread: ScopedThreadRef,
  { failedAnswers, questions, requestId }: PendingUserInput
): Promise<void> => {
  const { environmentId, threadId } = thread
  const key = scopedRequestKey(environmentId, requestId)
  const { drafts, givenAfter } = appAtomRegistry.get(answersAtom)[key] ?? NO_ANSWER
  const answers = buildPendingUserInputAnswers(questions, drafts)
  if (answers === null || givenAfter === failedAnswers) return
  await onceAtATime(key, async () => {
    change(environmentId, requestId, () => ({ givenAfter: failedAnswers }))
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.respondToUserInput,
      { environmentId, input: { threadId, requestId, answers } },
      { label: "thread user input response" }
    )
    if (AsyncResult.isSuccess(result)) return
    change(environmentId, requestId, () => ({ givenAfter: null }))
    // The connection ended while the answer was on its way: it may have arrived.
    if (AsyncResult.isFailure(result) && isRpcClientError(squashAtomCommandFailure(result))) {
      showAlert("没有收到电脑的确认", "连接断了。连上后如果问题还在，请再提交一次。", [{ text: "知道了" }])
    } else succeededOrAlert(result, "提交失败", "答案没有送达电脑，请重试。")
  })
}

export const dismissUserInput = async (
  thread: ScopedThreadRef,
  { requestId }: PendingUserInput
): Promise<void> => {
  const { environmentId, threadId } = thread
  await onceAtATime(scopedRequestKey(environmentId, requestId), async () => {
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.dismissUserInput,
      { environmentId, input: { threadId, requestId } },
      { label: "thread user input dismissal" }
    )
    succeededOrAlert(result, "提问没有关闭", "电脑没有收到，请重试。")
  })
}
