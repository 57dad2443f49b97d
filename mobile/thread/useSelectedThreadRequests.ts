import { useAtomValue } from "@effect/atom-react/Hooks"
import { isRpcClientError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import type { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { useMemo, useRef, useState } from "react"
import { threadEnvironment } from "../connection/environmentThreads"
import { useAtomCommand } from "../connection/useAtomCommand"
import { derivePendingRequests, type PendingQuestion } from "../feed/pendingRequests"
import {
  buildPendingUserInputAnswers,
  type PendingUserInputDraft,
  setPendingUserInputCustomAnswer,
  togglePendingUserInputOptionSelection
} from "../feed/questionAnswerDrafts"
import { useThreadApprovalResponse } from "../feed/useThreadApprovalResponse"
import { userFacingErrorText } from "../theme/errorTexts"
import { showAlert } from "../platform/screen/alerts"

/** By the id of the question. */
type RequestDrafts = Readonly<Record<string, PendingUserInputDraft>>

const NO_DRAFTS: RequestDrafts = {}

/** Half-written answers by request. They outlast the screen, and end with the app. */
const userInputDraftsAtom = Atom.make<Readonly<Record<string, RequestDrafts>>>({}).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:user-input-drafts")
)

/** What the agent of a thread waits for, and the user's answers to it. */
export const useSelectedThreadRequests = (
  { environmentId, threadId }: ScopedThreadRef,
  activities: ReadonlyArray<OrchestrationThreadActivity>
) => {
  const { approvals, userInputs } = useMemo(() => derivePendingRequests(activities), [activities])
  const approvalResponse = useThreadApprovalResponse()
  const respond = useAtomCommand(threadEnvironment.respondToUserInput, "thread user input response")
  const dismiss = useAtomCommand(threadEnvironment.dismissUserInput, "thread user input dismissal")
  const allDrafts = useAtomValue(userInputDraftsAtom)
  // Two taps can come before the screen has changed.
  const responding = useRef(new Set<ApprovalRequestId>())
  const [respondingUserInputId, setRespondingUserInputId] = useState<ApprovalRequestId | null>(null)
  // Answered here. The computer's word that it is resolved comes later, and must not be waited for on the screen. With
  // how many answers had failed before: after one more, the agent still waits.
  const [submitted, setSubmitted] = useState<ReadonlyMap<ApprovalRequestId, number>>(new Map())

  const activePendingUserInput =
    userInputs.find(({ failedAnswers, requestId }) => submitted.get(requestId) !== failedAnswers) ?? null
  const draftsKey =
    activePendingUserInput && scopedRequestKey(environmentId, activePendingUserInput.requestId)
  const drafts = (draftsKey && allDrafts[draftsKey]) || NO_DRAFTS
  const answers =
    activePendingUserInput && buildPendingUserInputAnswers(activePendingUserInput.questions, drafts)

  const changeDraft = (
    requestId: ApprovalRequestId,
    question: PendingQuestion,
    change: (draft: PendingUserInputDraft | undefined) => PendingUserInputDraft
  ) => {
    const key = scopedRequestKey(environmentId, requestId)
    appAtomRegistry.update(userInputDraftsAtom, (all) => ({
      ...all,
      [key]: { ...all[key], [question.id]: change(all[key]?.[question.id]) }
    }))
  }

  /** Runs what ends the request. Until it has, the request takes no second answer, and the result is null. */
  const whileResponding = async <A>(
    requestId: ApprovalRequestId,
    run: () => Promise<A>
  ): Promise<A | null> => {
    if (responding.current.has(requestId)) return null
    responding.current.add(requestId)
    setRespondingUserInputId(requestId)
    const result = await run()
    responding.current.delete(requestId)
    setRespondingUserInputId((current) => (current === requestId ? null : current))
    return result
  }

  return {
    activePendingApproval: approvals[0] ?? null,
    approvalResponseError: approvalResponse.errorOf(approvals[0]?.requestId),
    respondingApprovalId: approvalResponse.respondingRequestId,
    onRespondToApproval: (requestId: ApprovalRequestId, decision: ProviderApprovalDecision) =>
      void approvalResponse.onRespondToApproval({ environmentId, threadId, requestId, decision }),

    activePendingUserInput,
    activePendingUserInputDrafts: drafts,
    activePendingUserInputAnswers: answers,
    respondingUserInputId,
    onSelectUserInputOption: (requestId: ApprovalRequestId, question: PendingQuestion, value: string) =>
      changeDraft(requestId, question, (draft) =>
        togglePendingUserInputOptionSelection(question, draft, value)
      ),
    onChangeUserInputCustomAnswer: (requestId: ApprovalRequestId, question: PendingQuestion, text: string) =>
      changeDraft(requestId, question, (draft) => setPendingUserInputCustomAnswer(question, draft, text)),
    onSubmitUserInput: async () => {
      if (activePendingUserInput === null || answers === null) return
      const { failedAnswers, requestId } = activePendingUserInput
      const result = await whileResponding(requestId, () => {
        setSubmitted((current) => new Map(current).set(requestId, failedAnswers))
        return respond({ environmentId, input: { threadId, requestId, answers } })
      })
      if (result === null || !AsyncResult.isFailure(result)) return
      setSubmitted((current) => new Map([...current].filter(([submittedId]) => submittedId !== requestId)))
      const error = squashAtomCommandFailure(result)
      // The connection ended while the answer was on its way: it may have arrived.
      if (isRpcClientError(error)) {
        showAlert("没有收到电脑的确认", "连接断了。连上后如果问题还在，请再提交一次。", [{ text: "知道了" }])
        return
      }
      showAlert("提交失败", userFacingErrorText(error, "答案没有送达电脑，请重试。"), [{ text: "知道了" }])
    },
    onDismissUserInput: async () => {
      if (activePendingUserInput === null) return
      const { requestId } = activePendingUserInput
      await whileResponding(requestId, () => dismiss({ environmentId, input: { threadId, requestId } }))
    }
  }
}
