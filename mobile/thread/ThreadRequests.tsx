import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent, useState } from "react"
import { Pressable } from "react-native"
import { approvalKey, pendingApprovalLine, spokenApproval } from "../feed/requests/approvalTexts"
import { PendingApprovalCard } from "../feed/requests/PendingApprovalCard"
import type { PendingApproval } from "../feed/requests/pendingRequests"
import { announce } from "../platform/screen/announce"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../theme/appearance/fontScale"
import { SymbolView } from "../theme/icons/SymbolView"
import { DecidingView } from "../theme/presses/DecidingView"
import { NewsGuard } from "../theme/presses/NewsGuard"
import { AppText } from "../theme/text/AppText"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../theme/views/useWindowHeight"
import { settleClosedQuestions } from "./questions/closedQuestions"
import { PendingUserInputCard } from "./questions/PendingUserInputCard"
import { openUserInputAtom } from "./questions/userInputAnswers"
import { pendingRequestsAtom } from "./threadAtoms"
import { useIsCramped } from "./useIsCramped"

/** In a lower window, with letters of the usual size, a request for approval could not be read beside an open question. */
const LEAST_HEIGHT_FOR_BOTH = 800

/** Stands for an approval that there is no room to read: above the keyboard of a small phone, or beside a question. */
function ApprovalLine({
  approval,
  onRead
}: {
  readonly approval: PendingApproval
  readonly onRead: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="查看请求"
      onPress={onRead}
      className="min-h-11 flex-row items-center gap-2 rounded-full border border-border bg-card px-4 py-1 active:opacity-70"
    >
      <AppText numberOfLines={1} className="min-w-0 flex-1 font-orvel-bold text-sm">
        {pendingApprovalLine(approval)}
      </AppText>
      <SymbolView name="chevron.up" size={16} tintColorClassName="accent-icon-muted" />
    </Pressable>
  )
}

/** What the user can decide now: the oldest request for approval, and the oldest with questions. */
export function ThreadRequests({
  onDecided,
  onRead,
  thread
}: {
  readonly thread: ScopedThreadRef
  /** Called when a card has gone, also when somebody else has decided. */
  readonly onDecided: () => void
  /** Called when the user wants to read the request, and the keyboard is in the way. */
  readonly onRead: () => void
}) {
  const [approval] = useAtomValue(pendingRequestsAtom(thread)).approvals
  const userInput = useAtomValue(openUserInputAtom(thread))
  const asked = approval && spokenApproval(approval)
  const requestId = approval?.requestId ?? userInput?.requestId
  const isCramped = useIsCramped()
  const height = useWindowHeight() - useKeyboardHeight()
  const letterScale = Math.max(1, useAppearancePreferences().letterSize / DEFAULT_BASE_FONT_SIZE)
  /** The id of the request whose questions the user has put aside. */
  const [collapsedId, setCollapsedId] = useState<string | null>(null)
  const isAsking = userInput !== null && userInput.requestId !== collapsedId
  const isLine = isCramped || (isAsking && height < LEAST_HEIGHT_FOR_BOTH * letterScale)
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
      <NewsGuard news={[approval?.requestId, userInput?.requestId].join()} />
      {approval && (
        // When the request goes, the choices of a question below it move up.
        <DecidingView key={approval.requestId} className={isLine ? "shrink-0" : "shrink"}>
          {isLine ? (
            <ApprovalLine
              approval={approval}
              onRead={() => {
                onRead()
                setCollapsedId(userInput?.requestId ?? null)
              }}
            />
          ) : (
            <PendingApprovalCard key={approvalKey(approval)} thread={thread} approval={approval} />
          )}
        </DecidingView>
      )}
      {userInput && (
        <PendingUserInputCard
          key={userInput.requestId}
          thread={thread}
          pendingUserInput={userInput}
          isCollapsed={!isAsking}
          onToggleCollapsed={() => setCollapsedId(isAsking ? userInput.requestId : null)}
        />
      )}
    </>
  )
}
