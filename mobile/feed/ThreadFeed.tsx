import { type Ref, useImperativeHandle, useRef, useState } from "react"
import { Pressable, View } from "react-native"
import { usePageWidth } from "../frame/pageWidth"
import { MarkdownImageAvailableWidthContext } from "../markdown/availableWidth"
import { editPendingThreadMessage } from "../outbox/delivery/editPendingThreadMessage"
import { AppText } from "../theme/text/AppText"
import { ConversationScroll } from "../theme/views/conversation/ConversationScroll"
import type {
  ConversationScrollProps,
  ConversationScrollRef
} from "../theme/views/conversation/conversationScrollProps"
import { EmptyScreen, WaitingScreen } from "../theme/views/EmptyState"
import { ListNote } from "../theme/views/ListNote"
import type { ThreadContentPresentation } from "./contentPresentation"
import type { ThreadFeedEntry } from "./entries/feedEntry"
import type { KnownTurn } from "./entries/ownQuestions"
import { deriveThreadFeedPresentation } from "./rows/feedPresentation"
import type { ThreadFeedRow as FeedRow } from "./rows/threadFeedRow"
import type { BrokenTurn } from "./rows/turnRows"
import { ThreadWorkStepsSheet } from "./steps/ThreadWorkStepsSheet"
import { resolveWorkStepsSheet, workStepsSheetKey, type WorkStepsSheetTarget } from "./steps/workSteps"
import { type ThreadFeedActions, ThreadFeedRow } from "./ThreadFeedRow"
import { useDisclosures } from "./useDisclosures"

interface LoadEarlier {
  readonly loading: boolean
  readonly onLoadEarlier: () => void
}

interface ThreadFeedProps {
  readonly feed: ReadonlyArray<ThreadFeedEntry>
  readonly contentPresentation: ThreadContentPresentation
  /** The turn that the agent is at, or was at last. */
  readonly latestTurn?: KnownTurn | null
  /** Turns that were stopped or have failed, by their ids. */
  readonly brokenTurns?: ReadonlyMap<string, BrokenTurn>
  /** When the agent's present work began, or null while it does nothing. */
  readonly activeWorkStartedAt: string | null
  /** Loads earlier messages. Null if the phone has all of them. */
  readonly loadEarlier: LoadEarlier | null
  /** Called once a waiting message is back in the field, to be edited there. Must always be the same function. */
  readonly onTakenBack?: (() => void) | undefined
  /** Tries at once to reach the computer that has the content. */
  readonly onReconnect?: (() => void) | undefined
  readonly listRef: Ref<ConversationScrollRef>
  readonly place?: ConversationScrollProps<unknown>["place"]
  /** Whether the end stays in view as the feed grows. The user ends that by scrolling away. */
  readonly onEndFollowEnabledChange: (enabled: boolean) => void
  /** True if a few messages begin at the top of the screen, instead of standing right above the message field. */
  readonly beginsAtTop?: boolean
  /** Room below the last row, for whatever floats over the end of the feed. */
  readonly contentBottomInset: number
  readonly contentMaxWidth: number
}

const SIDE_PADDING = 16

function EarlierButton({ loading, onLoadEarlier }: LoadEarlier) {
  return (
    <View className="items-center">
      <Pressable
        accessibilityRole="button"
        aria-busy={loading}
        disabled={loading}
        onPress={onLoadEarlier}
        className="min-h-11 justify-center px-4 active:opacity-70"
      >
        <AppText className="font-orvel-medium text-sm text-foreground-muted">
          {loading ? "正在加载更早的运行…" : "加载更早的运行"}
        </AppText>
      </Pressable>
    </View>
  )
}

const isQuestion = (entry: ThreadFeedEntry) => entry.type === "message" && entry.message.role === "user"

const isMessage = ({ type }: FeedRow) => type === "message"

/** Steps stand close together, and messages apart from all else. */
const rowPadding = (row: FeedRow) => (isMessage(row) ? 10 : 1)

const idOf = ({ id }: FeedRow) => id

const NO_BROKEN_TURNS: ReadonlyMap<string, BrokenTurn> = new Map()

function WorkStepsSheet({
  onDismissed,
  rows,
  target
}: {
  readonly rows: ReadonlyArray<FeedRow>
  readonly target: WorkStepsSheetTarget
  readonly onDismissed: () => void
}) {
  const [isOpen, setIsOpen] = useState(true)
  const content = resolveWorkStepsSheet(rows, target)
  return (
    <ThreadWorkStepsSheet
      content={content}
      visible={isOpen && content !== null}
      onClose={() => setIsOpen(false)}
      onDismissed={onDismissed}
    />
  )
}

interface FeedRowsProps extends ThreadFeedProps {
  readonly rows: ReadonlyArray<FeedRow>
  readonly toggles: ReturnType<typeof useDisclosures>["toggles"]
}

function FeedRows(props: FeedRowsProps) {
  const { contentBottomInset, contentMaxWidth, feed, listRef, loadEarlier, rows, toggles } = props
  // A message that waits to be sent may be all that the phone has of a conversation.
  const content = props.contentPresentation
  const list = useRef<ConversationScrollRef>(null)
  useImperativeHandle(listRef, () => list.current!)
  // The first answer grows below its question instead of pushing it away.
  const [beginsAtTop] = useState(props.beginsAtTop === true || (feed.length === 1 && isQuestion(feed[0]!)))
  const [target, setTarget] = useState<WorkStepsSheetTarget | null>(null)
  const [actions] = useState((): ThreadFeedActions => ({
    // What was pressed stays under the finger, whatever comes out below it.
    onToggleTurn: ({ id, turnId }) => list.current?.keepInPlace(id, () => toggles.toggleTurn(turnId!)),
    onToggleAgents: ({ id }) => list.current?.keepInPlace(id, () => toggles.toggleAgents(id)),
    onOpenSteps: setTarget,
    onTakeBack: async (message) => {
      if (await editPendingThreadMessage(message)) props.onTakenBack?.()
    }
  }))
  return (
    <MarkdownImageAvailableWidthContext value={Math.min(usePageWidth(), contentMaxWidth) - 2 * SIDE_PADDING}>
      <ConversationScroll
        ref={list}
        items={rows}
        keyOf={idOf}
        header={
          content.kind === "unavailable" ? (
            <ListNote text={`${content.title}。${content.detail}`} />
          ) : (
            loadEarlier && <EarlierButton {...loadEarlier} />
          )
        }
        bottomInset={contentBottomInset}
        beginsAtTop={beginsAtTop}
        place={props.place}
        onFollowChange={props.onEndFollowEnabledChange}
        renderItem={(row) => (
          <View
            className="mx-auto w-full"
            style={{
              maxWidth: contentMaxWidth,
              paddingHorizontal: SIDE_PADDING,
              paddingVertical: rowPadding(row)
            }}
          >
            <ThreadFeedRow entry={row} {...actions} />
          </View>
        )}
      />
      {target && (
        <WorkStepsSheet
          key={workStepsSheetKey(target)}
          rows={rows}
          target={target}
          onDismissed={() => setTarget(null)}
        />
      )}
    </MarkdownImageAvailableWidthContext>
  )
}

function ThreadFeedPlaceholder({ activeWorkStartedAt, contentPresentation, onReconnect }: ThreadFeedProps) {
  if (contentPresentation.kind === "unavailable") {
    const { awaitsComputer, detail, title } = contentPresentation
    return (
      <EmptyScreen
        title={title}
        detail={detail}
        actionLabel="重新连接"
        onAction={awaitsComputer ? onReconnect : undefined}
      />
    )
  }
  return contentPresentation.kind === "loading" || activeWorkStartedAt !== null ? (
    <WaitingScreen />
  ) : (
    <EmptyScreen title="暂无会话" detail="有什么要问的，或者让我起草点什么。" />
  )
}

/** What is said in one conversation, wherever its entries come from. Mount a new one for another conversation. */
export function ThreadFeed(props: ThreadFeedProps) {
  const {
    activeWorkStartedAt,
    brokenTurns = NO_BROKEN_TURNS,
    contentPresentation,
    feed,
    latestTurn = null
  } = props
  const { expandedAgentSpawnIds, expandedTurnIds, toggles } = useDisclosures(latestTurn)
  const rows = deriveThreadFeedPresentation({
    feed,
    latestTurn,
    brokenTurns,
    activeWorkStartedAt,
    expandedTurnIds,
    expandedAgentSpawnIds
  })
  // A row that only says that the agent thinks is no content yet.
  if (
    rows.some(({ type }) => type !== "thinking") ||
    (rows.length > 0 && contentPresentation.kind === "ready")
  ) {
    return <FeedRows {...props} rows={rows} toggles={toggles} />
  }
  return (
    <View className="min-h-0 flex-1 bg-screen" style={{ paddingBottom: props.contentBottomInset }}>
      <ThreadFeedPlaceholder {...props} />
    </View>
  )
}
