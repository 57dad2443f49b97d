import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { ApprovalRequestId, EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { ProviderApprovalDecision } from "@quarnix/contracts/orchestration/turnInputs"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useRef, useState } from "react"
import { threadEnvironment } from "../connection/environmentThreads"
import { useAtomCommand } from "../connection/useAtomCommand"
import { userFacingErrorText } from "../theme/errorTexts"

export interface ThreadApprovalResponseRequest {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  readonly requestId: ApprovalRequestId
  readonly decision: ProviderApprovalDecision
}

/** Sends the user's decisions. The request itself leaves the screen when the computer says that it is resolved. */
export const useThreadApprovalResponse = () => {
  const respond = useAtomCommand(threadEnvironment.respondToApproval, {
    label: "thread approval response",
    reportFailure: false
  })
  const [failure, setFailure] = useState<{ readonly id: ApprovalRequestId; readonly text: string }>()
  const [respondingRequestId, setRespondingRequestId] = useState<ApprovalRequestId | null>(null)

  // Two taps can come before the screen has changed. The first decides.
  const responding = useRef<ApprovalRequestId>(null)

  /** Null when an earlier decision on the same request is still on its way. */
  const onRespondToApproval = async ({ environmentId, ...input }: ThreadApprovalResponseRequest) => {
    if (responding.current === input.requestId) return null
    responding.current = input.requestId
    setFailure(undefined)
    setRespondingRequestId(input.requestId)
    const result = await respond({ environmentId, input })
    if (responding.current === input.requestId) responding.current = null
    setRespondingRequestId((current) => (current === input.requestId ? null : current))
    if (AsyncResult.isFailure(result)) {
      const text = userFacingErrorText(squashAtomCommandFailure(result), "无法处理审批请求。")
      setFailure({ id: input.requestId, text })
    }
    return result
  }

  /** Why the last decision on this request failed. It says nothing of the next one. */
  const errorOf = (requestId: ApprovalRequestId | undefined) =>
    failure !== undefined && failure.id === requestId ? failure.text : null

  return { errorOf, respondingRequestId, onRespondToApproval }
}
