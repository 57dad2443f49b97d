import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import {
  isAtomCommandInterrupted,
  squashAtomCommandFailure
} from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { scopedRequestKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import type { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Struct from "effect/Struct"
import { threadEnvironment } from "../../connection/environmentThreads"
import { onceAtATime, useIsUnderWay } from "../../connection/underWay"
import { withDecision } from "../marks/threadMarks"
import { changeThreadMarks } from "../marks/threadMarksAtom"
import { userFacingErrorText } from "../../theme/errorTexts"

/** Why the computer did not take the last decision, by request. */
export const approvalErrorsAtom = Atom.make<Readonly<Record<string, string>>>({}).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:approval-response-errors")
)

/** Sends a decision. The request itself leaves the screen when the computer says that it is resolved. */
export const respondToApproval = async (
  { environmentId, threadId }: ScopedThreadRef,
  requestId: ApprovalRequestId,
  decision: ProviderApprovalDecision
): Promise<void> => {
  const key = scopedRequestKey(environmentId, requestId)
  await onceAtATime(key, async () => {
    appAtomRegistry.update(approvalErrorsAtom, (errors) => Struct.omit(errors, [key]))
    const result = await runAtomCommand(
      appAtomRegistry,
      threadEnvironment.respondToApproval,
      { environmentId, input: { threadId, requestId, decision } },
      { label: "thread approval response", reportFailure: false }
    )
    if (AsyncResult.isSuccess(result)) {
      changeThreadMarks({ environmentId, threadId }, (marks) => withDecision(marks, requestId, decision))
    }
    if (!AsyncResult.isFailure(result) || isAtomCommandInterrupted(result)) return
    const error = userFacingErrorText(squashAtomCommandFailure(result), "无法处理审批请求。")
    appAtomRegistry.update(approvalErrorsAtom, (errors) => ({ ...errors, [key]: error }))
  })
}

export const useApprovalResponse = (
  { environmentId }: Pick<ScopedThreadRef, "environmentId">,
  requestId: ApprovalRequestId
) => {
  const key = scopedRequestKey(environmentId, requestId)
  return {
    isResponding: useIsUnderWay(key),
    error: useAtomValue(approvalErrorsAtom, (errors) => errors[key] ?? null)
  }
}
