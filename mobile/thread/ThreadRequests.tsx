import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { pendingApprovalTitle } from "../feed/requests/approvalTexts"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import { announce } from "../platform/screen/announce"
import { settleClosedQuestions } from "./questions/closedQuestions"
import { PendingUserInputCard } from "./questions/PendingUserInputCard"
import { resolvePendingUserInputTitle } from "./questions/pendingUserInputPage"
import { openUserInputAtom } from "./questions/userInputAnswers"
import { pendingRequestsAtom } from "./threadAtoms"

/** What the user can decide now: the oldest request for leave, and the oldest with questions. */
export function ThreadRequests({
  onDecided,
  thread
}: {
  readonly thread: ScopedThreadRef
  /** A card has gone, also when somebody else has decided. */
  readonly onDecided: () => void
}) {
  const [approval] = useAtomValue(pendingRequestsAtom(thread)).approvals
  const userInput = useAtomValue(openUserInputAtom(thread))
  const asked = approval
    ? `需要你批准：${pendingApprovalTitle(approval)}`
    : userInput && `这轮在等你定：${resolvePendingUserInputTitle(userInput.reason)}`
  const isFocused = useIsFocused()
  useEffect(() => {
    // The card comes in while somebody listens to something else.
    if (isFocused && asked) announce(asked)
  }, [asked, isFocused])
  const requestId = approval?.requestId ?? userInput?.requestId
  const tellDecided = useEffectEvent(onDecided)
  useEffect(() => (requestId === undefined ? undefined : () => tellDecided()), [requestId])
  useEffect(() => settleClosedQuestions(thread), [thread])
  return (
    <>
      {approval && <PendingApprovalCard key={approval.requestId} thread={thread} approval={approval} />}
      {userInput && (
        <PendingUserInputCard key={userInput.requestId} thread={thread} pendingUserInput={userInput} />
      )}
    </>
  )
}
