import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { useArchivedThreadSnapshots } from "../../connection/archivedThreadSnapshots"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"
import { SearchField } from "../../theme/views/SearchField"
import { SegmentedChoice } from "../../theme/views/SegmentedChoice"
import { buildActiveGroups } from "./chatsDrawer"
import { DrawerList } from "./DrawerList"
import type { DrawerRowItem } from "./DrawerRow"
import { useDrawerSearch } from "./drawerSearch"
import {
  RecentConversations,
  type RecentConversationsProps,
  useConversationItem,
  useDrawerThreads
} from "./RecentConversations"

function FootLink({
  count = 0,
  icon,
  label,
  onPress
}: {
  readonly count?: number
  readonly icon: SymbolName
  readonly label: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="mx-[18px] min-h-12 flex-row items-center gap-2.5 border-t border-border-subtle active:opacity-60"
    >
      <SymbolView name={icon} size={19} tintColorClassName="accent-icon" />
      <AppText className="flex-1 text-base">{label}</AppText>
      {count > 0 && <AppText className="text-sm tabular-nums text-foreground-muted">{count}</AppText>}
      <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

interface ByCaseProps extends Pick<RecentConversationsProps, "onSelectThread" | "search" | "threads"> {
  readonly expandedKeys: ReadonlySet<string>
  readonly onExpand: (key: string) => void
}

function ByCase({ expandedKeys, onExpand, onSelectThread, search, threads }: ByCaseProps) {
  const entries = useAtomValue(caseEntriesAtom)
  const conversation = useConversationItem(onSelectThread)
  const items = buildActiveGroups({ ...search, entries, threads, expandedKeys }).flatMap(
    ({ entry, hiddenCount, key, total, visible }): ReadonlyArray<DrawerRowItem> => [
      { kind: "case", key, title: entry.title },
      ...visible.map((thread) => ({ kind: "of-case" as const, ...conversation(thread) })),
      ...(hiddenCount > 0
        ? [{ kind: "more" as const, key: `${key} more`, total, onPress: () => onExpand(key) }]
        : [])
    ]
  )
  return <DrawerList items={items} search={search} />
}

function ArchiveLink({ onLeave }: { readonly onLeave: () => void }) {
  const navigation = useNavigation()
  const { environments } = useTabEnvironments()
  const { snapshots } = useArchivedThreadSnapshots(environments.map(({ environmentId }) => environmentId))
  const archived = snapshots.flatMap(({ snapshot }) =>
    snapshot.threads.filter(({ archivedAt }) => archivedAt)
  )
  const isWhole = snapshots.length === environments.length
  return (
    <FootLink
      icon="tray"
      label="已归档会话"
      count={isWhole ? archived.length : 0}
      onPress={() => {
        onLeave()
        openSettings(navigation, { screen: "SettingsContent", params: { screen: "SettingsArchive" } })
      }}
    />
  )
}

/** Every conversation, by its case or by its day. */
export function ChatsDrawerContent({ onLeave }: { readonly onLeave: () => void }) {
  const navigation = useNavigation()
  const entries = useAtomValue(caseEntriesAtom)
  const [segment, setSegment] = useState<"active" | "recent">("active")
  const [query, setQuery] = useState("")
  const [expandedKeys, setExpandedKeys] = useState<ReadonlySet<string>>(new Set())
  const listed = {
    threads: useDrawerThreads(),
    search: useDrawerSearch(query),
    // Each is opened from the drawer, which then goes away.
    onSelectThread: ({ environmentId, id: threadId }: ScopedThreadShell) => {
      onLeave()
      navigation.navigate("Thread", { environmentId, threadId, from: "list" })
    }
  }
  return (
    <View className="min-h-0 flex-1">
      <View className="gap-3.5 px-[18px] pt-2.5">
        <View className="flex-row">
          <SearchField label="搜索会话" value={query} onChange={setQuery} />
        </View>
        <SegmentedChoice
          options={[
            {
              value: "active",
              label: "在办",
              count: entries.filter(({ threadCount }) => threadCount > 0).length
            },
            { value: "recent", label: "最近" }
          ]}
          value={segment}
          onChange={setSegment}
        />
      </View>
      {segment === "active" ? (
        <ByCase
          {...listed}
          expandedKeys={expandedKeys}
          onExpand={(key) => setExpandedKeys((before) => new Set([...before, key]))}
        />
      ) : (
        <RecentConversations
          {...listed}
          onSelectQuickConversation={(conversationId) => {
            onLeave()
            navigation.navigate("QuickChat", { conversationId, fromList: true })
          }}
        />
      )}
      <FootLink
        icon="bubble.left"
        label="会话列表"
        onPress={() => {
          onLeave()
          navigation.navigate("Threads")
        }}
      />
      <ArchiveLink onLeave={onLeave} />
    </View>
  )
}
