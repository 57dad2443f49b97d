import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ReactElement } from "react"
import type { TabEnvironment } from "../connection/computers/tabEnvironments"
import { ThreadCardPendingRequest } from "../feed/requests/ThreadCardPendingRequest"
import { useNow } from "../theme/useNow"
import { LongList } from "../theme/views/LongList"
import { groupConversations } from "./conversationGroups"
import { CaseHeader } from "./CaseHeader"
import type { ConversationLists } from "./conversationLists"
import { ConversationListRow, type ConversationListRowProps } from "./ConversationListRow"
import { resolveConversationStatus } from "./conversationStatus"

export interface HomeScreenProps extends ConversationLists {
  readonly environments: ReadonlyArray<TabEnvironment>
  readonly emptyState: ReactElement
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  /** Kept free below the last row. */
  readonly bottomInset: number
  readonly onScroll: (offset: number) => void
}

/** What the agent waits for can be decided without opening the conversation. */
function WaitingRow(props: ConversationListRowProps) {
  const { onSelectThread, thread } = props
  const status = resolveConversationStatus(thread)
  const { environmentId, id: threadId } = thread
  return (
    <>
      <ConversationListRow {...props} />
      {(status === "approval" || status === "input") && (
        <ThreadCardPendingRequest
          thread={{ environmentId, threadId }}
          mode={status}
          onOpenThread={() => onSelectThread(thread)}
        />
      )}
    </>
  )
}

/** The conversations of all computers, by case. */
export function HomeScreen(props: HomeScreenProps) {
  const { bottomInset, emptyState, environments, onScroll, onSelectThread, projects, threads } = props
  const now = useNow()
  // With one computer there is nothing to tell apart.
  const computers = new Map(
    environments.length > 1 ? environments.map((computer) => [computer.environmentId, computer]) : []
  )
  const items = groupConversations(threads, projects)
  if (items.length === 0) return emptyState
  return (
    <LongList
      data={items}
      keyExtractor={(item) => item.key}
      getItemType={(item) => item.type}
      estimatedItemSize={60}
      contentContainerStyle={{ paddingBottom: bottomInset }}
      onScroll={({ nativeEvent }) => onScroll(nativeEvent.contentOffset.y)}
      renderItem={({ item }) =>
        item.type === "case" ? (
          <CaseHeader title={item.title} computer={computers.get(item.environmentId)} />
        ) : (
          <WaitingRow thread={item.thread} now={now} onSelectThread={onSelectThread} />
        )
      }
    />
  )
}
