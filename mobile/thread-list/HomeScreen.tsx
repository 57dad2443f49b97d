import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ReactElement } from "react"
import { View } from "react-native"
import type { TabEnvironment } from "../pairing/tabEnvironments"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/useNow"
import { LongList } from "../theme/views/LongList"
import { groupConversations } from "./conversationGroups"
import { ConversationListRow } from "./ConversationListRow"

export interface HomeScreenProps {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly projects: ReadonlyArray<ScopedProject>
  readonly environments: ReadonlyArray<TabEnvironment>
  readonly emptyState: ReactElement
  readonly onSelectThread: (thread: ScopedThreadShell) => void
}

/** Its cases are shown as they were. A computer that is only just being connected is not away. */
const isAway = ({ connectionState }: TabEnvironment) =>
  connectionState === "reconnecting" || connectionState === "offline" || connectionState === "error"

function CaseHeader({
  title,
  computer
}: {
  readonly title: string
  readonly computer: TabEnvironment | undefined
}) {
  return (
    <View className="px-4 pb-1 pt-5">
      <AppText accessibilityRole="header" numberOfLines={1} className="font-orvel-bold text-sm">
        {title}
      </AppText>
      {computer && (
        <AppText numberOfLines={1} className="text-xs text-foreground-muted">
          {isAway(computer) ? `未连接 · ${computer.label}` : computer.label}
        </AppText>
      )}
    </View>
  )
}

/** The conversations of all computers, by case. */
export function HomeScreen(props: HomeScreenProps) {
  const { emptyState, environments, onSelectThread, projects, threads } = props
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
      // What the rows show beside their item.
      extraData={[now, computers]}
      contentContainerStyle={{ paddingBottom: 24 }}
      renderItem={({ item }) =>
        item.type === "case" ? (
          <CaseHeader title={item.title} computer={computers.get(item.environmentId)} />
        ) : (
          <ConversationListRow thread={item.thread} now={now} onSelectThread={onSelectThread} />
        )
      }
    />
  )
}
