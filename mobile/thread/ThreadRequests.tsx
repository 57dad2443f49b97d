import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import { PendingUserInputCard } from "./PendingUserInputCard"
import { pendingRequestsAtom } from "./threadAtoms"
import { openUserInputAtom } from "./userInputAnswers"

/** What the user can decide now: the oldest request for leave, and the oldest with questions. */
export function ThreadRequests({ thread }: { readonly thread: ScopedThreadRef }) {
  const [approval] = useAtomValue(pendingRequestsAtom(thread)).approvals
  const userInput = useAtomValue(openUserInputAtom(thread))
  return (
    <>
      {approval && <PendingApprovalCard key={approval.requestId} thread={thread} approval={approval} />}
      {userInput && (
        <PendingUserInputCard key={userInput.requestId} thread={thread} pendingUserInput={userInput} />
      )}
    </>
  )
}
