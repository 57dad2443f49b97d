import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { pendingApprovalTitle } from "../feed/requests/approvalTexts"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import { environmentThreadDetails } from "../outbox/delivery/threadCreation"
import { announce } from "../platform/screen/announce"
import { PendingUserInputCard } from "./questions/PendingUserInputCard"
import { resolvePendingUserInputTitle } from "./questions/pendingUserInputPage"
import { forgetClosedQuestions } from "./questions/questionDrafts"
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
  const { approvals, userInputs } = useAtomValue(pendingRequestsAtom(thread))
  const [approval] = approvals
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
  const isLive = useAtomValue(environmentThreadDetails.statusAtom(thread)) === "live"
  useEffect(() => {
    // What the phone remembers of a thread can be older than its questions.
    if (isLive) void forgetClosedQuestions(thread, userInputs)
  }, [isLive, thread, userInputs])
  return (
    <>
      {approval && <PendingApprovalCard key={approval.requestId} thread={thread} approval={approval} />}
      {userInput && (
        <PendingUserInputCard key={userInput.requestId} thread={thread} pendingUserInput={userInput} />
      )}
    </>
  )
}
