import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ReactElement } from "react"
import { View } from "react-native"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/useNow"
import { LongList } from "../theme/views/LongList"
import { groupConversations } from "./conversationGroups"
import { ConversationListRow } from "./ConversationListRow"

export interface HomeScreenProps {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly projects: ReadonlyArray<ScopedProject>
  /** What a computer is called; none while there is only one. */
  readonly computerLabel?: ((environmentId: EnvironmentId) => string | undefined) | undefined
  /** Stands above the first row. */
  readonly listSectionHeader?: ReactElement | undefined
  readonly emptyState: ReactElement
  readonly onSelectThread: (thread: ScopedThreadShell) => void
}

function CaseHeader({ title, computer }: { readonly title: string; readonly computer: string | undefined }) {
  return (
    <View className="flex-row items-baseline gap-2 px-4 pb-1 pt-5">
      <AppText accessibilityRole="header" numberOfLines={1} className="shrink font-orvel-bold text-sm">
        {title}
      </AppText>
      {computer && (
        <AppText numberOfLines={1} className="text-xs text-foreground-muted">
          {computer}
        </AppText>
      )}
    </View>
  )
}

/** The conversations of all computers, by case. */
export function HomeScreen(props: HomeScreenProps) {
  const { computerLabel, emptyState, listSectionHeader, onSelectThread, projects, threads } = props
  const now = useNow()
  const items = groupConversations(threads, projects)
  if (items.length === 0) return emptyState
  return (
    <LongList
      data={items}
      keyExtractor={(item) => item.key}
      getItemType={(item) => item.type}
      estimatedItemSize={60}
      extraData={now}
      ListHeaderComponent={listSectionHeader}
      contentContainerStyle={{ paddingBottom: 24 }}
      renderItem={({ item }) =>
        item.type === "case" ? (
          <CaseHeader title={item.title} computer={computerLabel?.(item.environmentId)} />
        ) : (
          <ConversationListRow thread={item.thread} now={now} onSelectThread={onSelectThread} />
        )
      }
    />
  )
}
