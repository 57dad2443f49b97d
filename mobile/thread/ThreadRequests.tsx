import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent } from "react"
import { Pressable } from "react-native"
import { pendingApprovalLine, spokenApproval } from "../feed/requests/approvalTexts"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import type { PendingApproval } from "../feed/requests/pendingRequests"
import { announce } from "../platform/screen/announce"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { settleClosedQuestions } from "./questions/closedQuestions"
import { PendingUserInputCard } from "./questions/PendingUserInputCard"
import { openUserInputAtom } from "./questions/userInputAnswers"
import { pendingRequestsAtom } from "./threadAtoms"
import { useIsCramped } from "./useIsCramped"

/** While she writes on a small phone, there is no room to read what she would approve. */
function ApprovalBelowKeyboard({
  approval,
  onRead
}: {
  readonly approval: PendingApproval
  readonly onRead: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="收起键盘后查看"
      onPress={onRead}
      className="min-h-11 shrink-0 flex-row items-center gap-2 rounded-full border border-border bg-card px-4 py-1 active:opacity-70"
    >
      <AppText numberOfLines={1} className="min-w-0 flex-1 font-orvel-bold text-sm">
        {pendingApprovalLine(approval)}
      </AppText>
      <SymbolView name="chevron.up" size={16} tintColorClassName="accent-icon-muted" />
    </Pressable>
  )
}

/** What the user can decide now: the oldest request for leave, and the oldest with questions. */
export function ThreadRequests({
  onDecided,
  onRead,
  thread
}: {
  readonly thread: ScopedThreadRef
  /** A card has gone, also when somebody else has decided. */
  readonly onDecided: () => void
  /** The user wants to read the request, and the keyboard is in the way. */
  readonly onRead: () => void
}) {
  const [approval] = useAtomValue(pendingRequestsAtom(thread)).approvals
  const userInput = useAtomValue(openUserInputAtom(thread))
  const asked = approval && spokenApproval(approval)
  const requestId = approval?.requestId ?? userInput?.requestId
  const isCramped = useIsCramped()
  const isFocused = useIsFocused()
  useEffect(() => {
    // The card comes in while somebody listens to something else. The next one may ask in the same words.
    if (isFocused && requestId !== undefined && asked) announce(asked)
  }, [asked, isFocused, requestId])
  const tellDecided = useEffectEvent(onDecided)
  useEffect(() => (requestId === undefined ? undefined : () => tellDecided()), [requestId])
  useEffect(() => settleClosedQuestions(thread), [thread])
  return (
    <>
      {approval &&
        (isCramped ? (
          <ApprovalBelowKeyboard approval={approval} onRead={onRead} />
        ) : (
          <PendingApprovalCard key={approval.requestId} thread={thread} approval={approval} />
        ))}
      {userInput && (
        <PendingUserInputCard key={userInput.requestId} thread={thread} pendingUserInput={userInput} />
      )}
    </>
  )
}
