import type { Ref } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { AppText } from "../theme/text/AppText"
import { EmptyState } from "../theme/views/EmptyState"
import { ConversationList } from "../theme/views/conversation/ConversationList"
import type { ConversationListRef } from "../theme/views/conversation/conversationListProps"
import type { ThreadContentPresentation } from "./contentPresentation"
import type { ThreadFeedEntry } from "./threadFeed"
import { ThreadFeedRow } from "./ThreadFeedRow"

export interface LoadEarlier {
  readonly loading: boolean
  readonly onLoadEarlier: () => void
}

export interface ThreadFeedProps {
  readonly feed: ReadonlyArray<ThreadFeedEntry>
  readonly contentPresentation: ThreadContentPresentation
  /** The first word of an answer may come any moment. */
  readonly isWorking: boolean
  /** Null when all is there. */
  readonly loadEarlier: LoadEarlier | null
  /** Tries at once to reach the computer that has the content. */
  readonly onReconnect?: (() => void) | undefined
  readonly listRef: Ref<ConversationListRef>
  /** Whether the end stays in view as the feed grows. The user ends that by scrolling away. */
  readonly onEndFollowEnabledChange: (enabled: boolean) => void
  /** Kept free below the last row, for what floats over it. */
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

/** Steps stand close together, and messages apart from all else. */
const rowPadding = (entry: ThreadFeedEntry) => (entry.type === "activity" ? 5 : 10)

const idOf = ({ id }: ThreadFeedEntry) => id

function FeedRows(props: ThreadFeedProps) {
  const { contentBottomInset, contentMaxWidth, feed, listRef, loadEarlier, onEndFollowEnabledChange } = props
  return (
    <ConversationList
      ref={listRef}
      items={feed}
      keyOf={idOf}
      header={loadEarlier && <EarlierButton {...loadEarlier} />}
      bottomInset={contentBottomInset}
      onFollowChange={onEndFollowEnabledChange}
      renderItem={(entry) => (
        <View
          className="mx-auto w-full"
          style={{
            maxWidth: contentMaxWidth,
            paddingHorizontal: SIDE_PADDING,
            paddingVertical: rowPadding(entry)
          }}
        >
          <ThreadFeedRow entry={entry} />
        </View>
      )}
    />
  )
}

function Placeholder({ contentPresentation, isWorking, onReconnect }: ThreadFeedProps) {
  if (contentPresentation.kind === "unavailable") {
    const { awaitsComputer, detail, title } = contentPresentation
    return (
      <EmptyState
        variant="plain"
        title={title}
        detail={detail}
        actionLabel="重新连接"
        onAction={awaitsComputer ? onReconnect : undefined}
      />
    )
  }
  return contentPresentation.kind === "loading" || isWorking ? (
    <ActivityIndicator colorClassName="accent-icon-muted" />
  ) : (
    <EmptyState variant="plain" title="暂无会话" detail="有什么要问的，或者让我起草点什么。" />
  )
}

/** What is said in one conversation, wherever its entries come from. Mount a new one for another conversation. */
export function ThreadFeed(props: ThreadFeedProps) {
  if (props.contentPresentation.kind !== "unavailable" && props.feed.length > 0)
    return <FeedRows {...props} />
  return (
    <View className="flex-1 justify-center">
      <Placeholder {...props} />
    </View>
  )
}
