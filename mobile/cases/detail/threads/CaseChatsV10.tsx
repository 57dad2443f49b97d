import { useAtomValue } from "@effect/atom-react/Hooks"
import { compareText } from "@quarnix/shared/compareText"
import { Pressable, View } from "react-native"
import { activityTime, resolveConversationStatus } from "../../../docket/conversationStatus"
import { timeOf } from "../../../docket/threadOrder"
import { queuedThreadKeysAtom } from "../../../outbox/queue/threadOutboxManager"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import { useNow } from "../../../theme/time/useNow"
import { Waiting } from "../../../theme/views/EmptyState"
import { FilterChip } from "../../../theme/views/FilterChip"
import { ListNote } from "../../../theme/views/ListNote"
import { useListOnScreen } from "../../../thread-list/list/useListOnScreen"
import { rowId } from "../../../thread-list/order/threadMoves"
import { ConversationListRow } from "../../../thread-list/rows/ConversationListRow"
import { ThreadListV2PendingRow } from "../../../thread-list/rows/ThreadListV2PendingRow"
import {
  matchesStatusFilter,
  THREAD_STATUS_FILTER_LABEL,
  type ThreadStatusFilter
} from "../../../thread-list/status/statusFilter"
import type { PendingNewTask } from "../../../thread-list/tasks/pendingNewTasks"
import type { Case } from "../../data/useCase"
import { ScrollingPage, type ScrollingPageFrame } from "../../ScrollingPage"

function AskRow({ onPress }: { readonly onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="就这个案子新问一句"
      onPress={onPress}
      className="min-h-14 flex-row items-center gap-3 px-4 active:opacity-60"
    >
      <SymbolView name="plus" size={18} tintColorClassName="accent-icon" />
      <AppText className="font-orvel-medium text-base">就这个案子新问一句</AppText>
    </Pressable>
  )
}

/** The conversations of a case, the latest first. Above them stands what has not reached the computer yet. */
export function CaseChatsV10({
  conversations,
  isAway,
  waitingTasks,
  frame,
  onAsk,
  onClearStatusFilter,
  statusFilter
}: {
  /** Null until the computer has listed its conversations. */
  readonly conversations: Case["conversations"] | null
  readonly isAway: boolean
  readonly waitingTasks: ReadonlyArray<PendingNewTask>
  readonly frame: ScrollingPageFrame
  readonly statusFilter: ThreadStatusFilter
  readonly onAsk: () => void
  readonly onClearStatusFilter: () => void
}) {
  const now = useNow()
  const queued = useAtomValue(queuedThreadKeysAtom)
  const { onSelectPendingTask, onSelectThread } = useListOnScreen()
  const isFiltered = statusFilter !== "all"
  const shown = (conversations ?? [])
    .filter((thread) => matchesStatusFilter(resolveConversationStatus(thread), statusFilter))
    .toSorted((a, b) => timeOf(activityTime(b)) - timeOf(activityTime(a)) || compareText(a.id, b.id))
  const whyNothing = isFiltered ? "这个筛选下没有会话" : "这个案子还没有会话"
  const nothingText = conversations === null ? "连上电脑后显示会话" : whyNothing
  return (
    <ScrollingPage
      frame={frame}
      top={
        <>
          <AskRow onPress={onAsk} />
          {isFiltered && (
            <View className="flex-row items-center justify-between gap-3 px-4 pb-2">
              <AppText className="text-sm text-foreground-muted">
                {`筛选：${THREAD_STATUS_FILTER_LABEL[statusFilter]}`}
              </AppText>
              <FilterChip label="查看全部" isChosen={false} onPress={onClearStatusFilter} />
            </View>
          )}
          {!isFiltered &&
            waitingTasks.map((task) => (
              <ThreadListV2PendingRow
                key={task.key}
                pendingTask={task}
                projectTitle={null}
                environmentLabel={null}
                onSelectPendingTask={onSelectPendingTask}
              />
            ))}
        </>
      }
      rows={shown}
      keyOf={({ id }) => id}
      renderRow={(thread) => (
        <ConversationListRow
          thread={thread}
          now={now}
          title={thread.title}
          projectTitle={null}
          environmentLabel={null}
          isPinned={false}
          hasQueuedMessages={queued.has(rowId(thread))}
          onSelectThread={onSelectThread}
        />
      )}
      nothing={
        conversations === null && !isAway ? (
          <Waiting text="正在载入会话…" />
        ) : (
          (isFiltered || waitingTasks.length === 0) && <ListNote text={nothingText} />
        )
      }
    />
  )
}
