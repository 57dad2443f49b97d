import { useAtomValue } from "@effect/atom-react/Hooks"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { requestOlderThreadTurns } from "@quarnix/client-runtime/state/threads/threadRequests"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { type Ref, useEffect } from "react"
import { whyAway } from "../connection/away"
import { useEnvironmentServerConfig } from "../connection/environmentServers"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"
import { withLatestTurn } from "../feed/marks/threadMarks"
import { changeThreadMarks } from "../feed/marks/threadMarksAtom"
import { appendCodexArtifactTemplateUsePrompt } from "../feed/replies/directives/artifactTemplates"
import { ThreadReplies } from "../feed/replies/ThreadReplies"
import { FLOATING_WORKING_CONTROL_COVERAGE } from "../feed/status/FloatingWorkingControl"
import { ThreadFeed } from "../feed/ThreadFeed"
import { RichBlockHostProvider } from "../markdown/cards/host/RichBlockHostProvider"
import { forgetAcknowledgedThreadMessage } from "../outbox/delivery/deliveryCells"
import { getComposerDraftSnapshot } from "../outbox/drafts/composerDrafts"
import { setComposerDraftText } from "../outbox/drafts/draftOperations"
import { handedOver, useHandedOver } from "../theme/navigation/handedOver"
import { showTopToast } from "../theme/overlays/topToast"
import type { ConversationScrollRef, ReadingPlace } from "../theme/views/conversation/conversationScrollProps"
import { sendThreadText } from "./composer/sendThreadMessage"
import { isComputerConnectedAtom, threadDraftKey } from "./composer/threadDraftAtoms"
import { selectedThreadAtom } from "./creation/threadCreationAtom"
import { retryThread } from "./retryThread"
import {
  activeWorkStartedAtAtom,
  arrivedMessagesAtom,
  brokenTurnsAtom,
  earlierTurnsAtom,
  hasFailedToStartAtom,
  isAtWorkAtom,
  latestTurnAtom,
  queuedThreadMessagesAtom,
  threadContentAtom,
  threadFeedAtom,
  threadSessionAtom,
  toldTurnAtom,
  unsettledTurnIdAtom
} from "./threadAtoms"
import { useAddToCase } from "./useAddToCase"
import { useMendConnection } from "./useMendConnection"
import { useReplyTicks } from "./useReplyTicks"

const readingPlaces = handedOver<ReadingPlace | null>("reading-place", null)

interface ThreadConversationProps {
  readonly thread: ScopedThreadRef
  readonly listRef: Ref<ConversationScrollRef>
  readonly maxWidth: number
  /** The height of what floats over the end of the conversation. */
  readonly bottomInset: number
  readonly onEndFollowEnabledChange: (enabled: boolean) => void
  /** A text was put into the message field. The user goes on writing after it. */
  readonly onWriteOn: () => void
}

export function ThreadConversation(props: ThreadConversationProps) {
  const { bottomInset, listRef, maxWidth, onEndFollowEnabledChange, onWriteOn, thread } = props
  const { environmentId, threadId } = thread
  const feed = useAtomValue(threadFeedAtom(thread))
  const queuedMessages = useAtomValue(queuedThreadMessagesAtom(thread))
  const arrivedMessages = useAtomValue(arrivedMessagesAtom(thread))
  useEffect(() => arrivedMessages.forEach(forgetAcknowledgedThreadMessage), [arrivedMessages])
  const contentPresentation = useAtomValue(threadContentAtom(thread))
  const toldTurn = useAtomValue(toldTurnAtom(thread))
  const session = useAtomValue(threadSessionAtom(thread))
  const failedToStart = useAtomValue(hasFailedToStartAtom(thread))
  useEffect(
    () => changeThreadMarks(thread, (marks) => withLatestTurn(marks, toldTurn, session, failedToStart)),
    [failedToStart, session, thread, toldTurn]
  )
  useReplyTicks(thread)
  const activeWorkStartedAt = useAtomValue(activeWorkStartedAtAtom(thread))
  const isAtWork = useAtomValue(isAtWorkAtom(thread))
  const earlierTurns = useAtomValue(earlierTurnsAtom(thread))
  const isConnected = useAtomValue(isComputerConnectedAtom(thread))
  const mendConnection = useMendConnection(environmentId)
  const place = useHandedOver(readingPlaces(threadKey(thread)))
  const addToCase = useAddToCase(thread)
  const isInNoCase = useAtomValue(selectedThreadAtom(thread))?.projectId === WORKBENCH_PROJECT_ID
  const { veskoraThreadActions } = useEnvironmentServerConfig(environmentId)?.environment.capabilities ?? {}
  return (
    <RichBlockHostProvider
      environmentId={environmentId}
      threadId={threadId}
      feed={feed}
      queuedMessages={queuedMessages}
      onSendText={(text) => sendThreadText(thread, text)}
      onAddThreadToProject={veskoraThreadActions?.addToProject && isInNoCase ? addToCase : undefined}
    >
      <ThreadReplies
        thread={thread}
        feed={feed}
        unsettledTurnId={useAtomValue(unsettledTurnIdAtom(thread))}
        onRetry={() => retryThread(thread)}
        isBusy={isAtWork || queuedMessages.length > 0}
        onUseTemplate={(template) => {
          const key = threadDraftKey(thread)
          const { text } = getComposerDraftSnapshot(key)
          setComposerDraftText(key, appendCodexArtifactTemplateUsePrompt(text, template))
          onWriteOn()
        }}
      >
        <ThreadFeed
          feed={feed}
          contentPresentation={contentPresentation}
          latestTurn={useAtomValue(latestTurnAtom(thread))}
          brokenTurns={useAtomValue(brokenTurnsAtom(thread))}
          activeWorkStartedAt={activeWorkStartedAt}
          loadEarlier={
            earlierTurns === "none"
              ? null
              : {
                  loading: earlierTurns === "loading",
                  onLoadEarlier: () => {
                    if (isConnected) requestOlderThreadTurns(environmentId, threadId)
                    else showTopToast(whyAway())
                  }
                }
          }
          onTakenBack={onWriteOn}
          onReconnect={mendConnection}
          listRef={listRef}
          place={place}
          onEndFollowEnabledChange={onEndFollowEnabledChange}
          contentBottomInset={bottomInset + FLOATING_WORKING_CONTROL_COVERAGE}
          contentMaxWidth={maxWidth}
        />
      </ThreadReplies>
    </RichBlockHostProvider>
  )
}
