import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentThreadState } from "@quarnix/client-runtime/state/threads/threadProjection"
import type { ApprovalRequestId, MessageId } from "@quarnix/contracts/identifiers"
import { useRef, useState } from "react"
import { View } from "react-native"
import { ChatComposerFooter } from "../feed/ChatComposerFooter"
import type { ThreadContentPresentation } from "../feed/contentPresentation"
import { FLOATING_WORKING_CONTROL_COVERAGE, FloatingWorkingControl } from "../feed/FloatingWorkingControl"
import { connectionFloatingStatus, type FloatingWorkingStatus } from "../feed/floatingStatus"
import { PendingApprovalCard } from "../feed/PendingApprovalCard"
import type { ThreadFeedEntry } from "../feed/threadFeed"
import { type LoadEarlier, ThreadFeed } from "../feed/ThreadFeed"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import type { ConversationListRef } from "../theme/views/conversation/conversationListProps"
import { useKeyboardHeight } from "../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../theme/views/useWindowHeight"
import { derivePendingUserInputMaxHeight, ESTIMATED_KEYBOARD_HEIGHT } from "./pendingUserInputPage"
import { PendingUserInputCard } from "./PendingUserInputCard"
import { ThreadComposer } from "./ThreadComposer"
import { ThreadSendRejectionBanner } from "./ThreadSendRejectionBanner"
import type { useSelectedThreadRequests } from "./useSelectedThreadRequests"

export interface ThreadDetailScreenProps extends ReturnType<typeof useSelectedThreadRequests> {
  readonly selectedThreadFeed: ReadonlyArray<ThreadFeedEntry>
  readonly contentPresentation: ThreadContentPresentation
  readonly threadSyncStatus: EnvironmentThreadState["status"]
  readonly connectionStateLabel: ConnectionPresentation["phase"]
  readonly connectionError: string | null
  readonly connectionBlockedReason: ConnectionPresentation["blockedReason"]
  /** What the computer is called. */
  readonly environmentLabel: string | undefined
  readonly activeWorkStartedAt: string | null
  readonly running: boolean
  readonly draftMessage: string
  readonly sending: boolean
  readonly onChangeDraftMessage: (text: string) => void
  /** Null when nothing went out. */
  readonly onSendMessage: () => Promise<MessageId | null>
  readonly onStopThread: () => void
  readonly onReconnectEnvironment: () => void
  readonly sendRejection: { readonly reason: string; readonly onDismiss: () => void } | null
  readonly loadEarlier: LoadEarlier | null
}

/** As wide as a line of text is read with ease. */
const SINGLE_COLUMN_MAX_WIDTH = 560

/** Without the status bar that it makes room for. */
const HEADER_HEIGHT = 58
const MIN_EDGE_PADDING = 12

/** A small phone, or one on its side, has no room to keep free for a keyboard that may come. */
const LOW_WINDOW = 800

type StatusSources = Pick<
  ThreadDetailScreenProps,
  | "activeWorkStartedAt"
  | "connectionBlockedReason"
  | "connectionError"
  | "connectionStateLabel"
  | "environmentLabel"
  | "onReconnectEnvironment"
  | "threadSyncStatus"
> & {
  readonly contentKind: ThreadContentPresentation["kind"]
  /** An approval or a question is open, and says more than any status. */
  readonly waitsForUser: boolean
}

const floatingStatus = (sources: StatusSources): FloatingWorkingStatus | null => {
  const { activeWorkStartedAt, contentKind, threadSyncStatus } = sources
  const connection = connectionFloatingStatus({
    connectionError: sources.connectionError,
    connectionState: sources.connectionStateLabel,
    environmentLabel: sources.environmentLabel,
    replaced: sources.connectionBlockedReason === "replaced",
    onReconnect: sources.onReconnectEnvironment
  })
  if (connection !== null) return connection
  if (sources.waitsForUser) return null
  if (threadSyncStatus !== "live" && threadSyncStatus !== "deleted") {
    if (contentKind === "ready") return { kind: "syncing", label: "正在同步消息…" }
    return contentKind === "loading" ? { kind: "syncing", label: "正在加载消息…" } : null
  }
  return activeWorkStartedAt !== null && contentKind === "ready"
    ? { kind: "working", startedAt: activeWorkStartedAt }
    : null
}

/** The conversation, and at its foot whatever the user can say or decide now. */
export function ThreadDetailScreen(props: ThreadDetailScreenProps) {
  // Taken out one by one, so that a reply that grows does not draw all this anew.
  const {
    activePendingApproval,
    activePendingUserInput,
    activeWorkStartedAt,
    connectionBlockedReason,
    connectionError,
    connectionStateLabel,
    environmentLabel,
    onDismissUserInput,
    onReconnectEnvironment,
    onSendMessage,
    onSubmitUserInput,
    sendRejection,
    threadSyncStatus
  } = props
  const insets = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const windowHeight = useWindowHeight()
  const listRef = useRef<ConversationListRef>(null)
  const [isEndFollowed, setIsEndFollowed] = useState(true)
  const [collapsedRequestId, setCollapsedRequestId] = useState<ApprovalRequestId | null>(null)

  const status = floatingStatus({
    activeWorkStartedAt,
    connectionBlockedReason,
    connectionError,
    connectionStateLabel,
    contentKind: props.contentPresentation.kind,
    environmentLabel,
    onReconnectEnvironment,
    threadSyncStatus,
    waitsForUser: activePendingApproval !== null || activePendingUserInput !== null
  })
  const scrollToEnd = (animated: boolean) => void listRef.current?.scrollToEnd({ animated })
  const send = () => {
    void onSendMessage()
    // Who has said something wants to see it, and the answer.
    if (!isEndFollowed) scrollToEnd(false)
  }
  const bottomPadding = Math.max(insets.bottom, MIN_EDGE_PADDING)

  return (
    <View className="flex-1" style={{ paddingBottom: keyboardHeight }}>
      <View className="min-h-0 flex-1">
        <ThreadFeed
          feed={props.selectedThreadFeed}
          contentPresentation={props.contentPresentation}
          activeWorkStartedAt={activeWorkStartedAt}
          loadEarlier={props.loadEarlier}
          listRef={listRef}
          onEndFollowEnabledChange={setIsEndFollowed}
          contentBottomInset={status === null ? 8 : FLOATING_WORKING_CONTROL_COVERAGE}
          contentMaxWidth={SINGLE_COLUMN_MAX_WIDTH}
        />
      </View>
      <View className="shrink">
        <FloatingWorkingControl
          status={status}
          showScrollToEnd={!isEndFollowed && props.contentPresentation.kind === "ready"}
          onScrollToEnd={() => scrollToEnd(true)}
        />
        <View
          className="w-full shrink gap-2.5 self-center px-4 pt-1.5"
          style={{
            maxWidth: SINGLE_COLUMN_MAX_WIDTH,
            paddingBottom: keyboardHeight > 0 ? MIN_EDGE_PADDING : bottomPadding
          }}
        >
          {sendRejection && <ThreadSendRejectionBanner {...sendRejection} />}
          {activePendingApproval && (
            <PendingApprovalCard
              approval={activePendingApproval}
              responseError={props.approvalResponseError}
              respondingApprovalId={props.respondingApprovalId}
              onRespond={props.onRespondToApproval}
            />
          )}
          {activePendingUserInput && (
            <PendingUserInputCard
              key={activePendingUserInput.requestId}
              pendingUserInput={activePendingUserInput}
              maxHeight={derivePendingUserInputMaxHeight({
                windowHeight,
                keyboardHeight: keyboardHeight || (windowHeight < LOW_WINDOW ? 0 : ESTIMATED_KEYBOARD_HEIGHT),
                navigationHeaderHeight: Math.max(insets.top, MIN_EDGE_PADDING) + HEADER_HEIGHT,
                composerOverlapHeight: bottomPadding
              })}
              collapsed={collapsedRequestId === activePendingUserInput.requestId}
              onToggleCollapsed={() =>
                setCollapsedRequestId((current) =>
                  current === activePendingUserInput.requestId ? null : activePendingUserInput.requestId
                )
              }
              onStopThread={props.onStopThread}
              drafts={props.activePendingUserInputDrafts}
              answers={props.activePendingUserInputAnswers}
              respondingUserInputId={props.respondingUserInputId}
              onSelectOption={props.onSelectUserInputOption}
              onChangeCustomAnswer={props.onChangeUserInputCustomAnswer}
              onSubmit={() => void onSubmitUserInput()}
              onDismiss={() => void onDismissUserInput()}
            />
          )}
          {/* What was typed before a question came is still there after it. */}
          <View style={{ display: activePendingUserInput ? "none" : "flex" }}>
            <ThreadComposer
              draftMessage={props.draftMessage}
              placeholder="继续当前会话…"
              running={props.running}
              sending={props.sending}
              onChangeDraftMessage={props.onChangeDraftMessage}
              onSendMessage={send}
              onStopThread={props.onStopThread}
            />
            <ChatComposerFooter />
          </View>
        </View>
      </View>
    </View>
  )
}
