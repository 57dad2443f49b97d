import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect } from "react"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import { environmentThreadDetails } from "../outbox/delivery/threadCreation"
import { PendingUserInputCard } from "./questions/PendingUserInputCard"
import { forgetClosedQuestions } from "./questions/questionDrafts"
import { openUserInputAtom } from "./questions/userInputAnswers"
import { pendingRequestsAtom } from "./threadAtoms"

/** What the user can decide now: the oldest request for leave, and the oldest with questions. */
export function ThreadRequests({ thread }: { readonly thread: ScopedThreadRef }) {
  const { approvals, userInputs } = useAtomValue(pendingRequestsAtom(thread))
  const [approval] = approvals
  const userInput = useAtomValue(openUserInputAtom(thread))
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
