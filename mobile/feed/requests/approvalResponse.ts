import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Struct from "effect/Struct"
import { useReachability } from "../../connection/computers/reachability"
import { threadEnvironment } from "../../connection/environmentThreads"
import { commandFailure, type CommandFailure } from "../../connection/succeededOrAlert"
import { onceAtATime, useIsUnderWay } from "../../connection/underWay"
import { withDecision } from "../marks/threadMarks"
import { changeThreadMarks } from "../marks/threadMarksAtom"
import { approvalKey } from "./approvalTexts"
import type { PendingApproval } from "./pendingRequests"

/** A decision counts only for what the user has read, as a computer may change an open request. */
const keyOf = (thread: ScopedThreadRef, approval: PendingApproval): string =>
  scopedRequestKey(thread, approvalKey(approval))

/** By request, why the computer did not take the last decision. */
export const approvalErrorsAtom = Atom.make<Readonly<Record<string, CommandFailure>>>({}).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:approval-response-errors")
)

interface GivenDecision {
  readonly decision: ProviderApprovalDecision
  /** How many decisions had failed before. After one more failure the agent still waits. */
  readonly givenAfter: number
}

/** By request, the decision that the computer has taken. The agent hears of it a moment later. */
const givenDecisionsAtom = Atom.make<Readonly<Record<string, GivenDecision>>>({}).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:given-decisions")
)

/** Sends a decision. The request itself leaves the screen when the computer says that it is resolved. */
export const respondToApproval = async (
  thread: ScopedThreadRef,
  approval: PendingApproval,
  decision: ProviderApprovalDecision
): Promise<void> => {
  const { environmentId, threadId } = thread
  const { failedAnswers, requestId } = approval
  const key = keyOf(thread, approval)
  if (appAtomRegistry.get(givenDecisionsAtom)[key]?.givenAfter === failedAnswers) return
  await onceAtATime(key, async () => {
    appAtomRegistry.update(approvalErrorsAtom, (errors) => Struct.omit(errors, [key]))
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.respondToApproval,
      { environmentId, input: { threadId, requestId, decision } },
      { label: "thread approval response", reportFailure: false }
    )
    if (AsyncResult.isSuccess(result)) {
      const given = { decision, givenAfter: failedAnswers }
      appAtomRegistry.update(givenDecisionsAtom, (decisions) => ({ ...decisions, [key]: given }))
      changeThreadMarks(thread, (marks) => withDecision(marks, requestId, decision))
    }
    const error = commandFailure(result, {
      title: "电脑没有接受这次操作",
      unsent: "没有送达电脑",
      otherwise: "无法处理审批请求。"
    })
    if (error !== null) appAtomRegistry.update(approvalErrorsAtom, (errors) => ({ ...errors, [key]: error }))
  })
}

/** Shown if the computer had taken a decision, but the agent still waits for one. */
const NOT_PASSED_ON: CommandFailure = {
  title: "上次的决定没有送到",
  detail: "梧岚还在等，请再选一次。"
}

export const useThreadApprovalResponse = (thread: ScopedThreadRef, approval: PendingApproval) => {
  const { failedAnswers } = approval
  const key = keyOf(thread, approval)
  const given = useAtomValue(givenDecisionsAtom, (decisions) => decisions[key])
  const isUnderWay = useIsUnderWay(key)
  const isHere = useReachability(thread.environmentId) === "here"
  const decision = given?.givenAfter === failedAnswers ? given.decision : null
  const isLost = failedAnswers > 0 && decision === null && !isUnderWay
  const error = useAtomValue(approvalErrorsAtom, (errors) => errors[key] ?? (isLost ? NOT_PASSED_ON : null))
  return {
    isResponding: isUnderWay,
    decision,
    error: error?.isUnsent && isHere ? { ...error, detail: "现在连上了，请再点一次" } : error
  }
}
