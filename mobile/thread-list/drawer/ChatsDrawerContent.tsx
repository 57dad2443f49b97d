import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { SearchField } from "../../theme/views/SearchField"
import { SegmentedChoice } from "../../theme/views/SegmentedChoice"
import { ArchiveLink, FootLink } from "./ArchiveLink"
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
    // Opening a conversation closes the drawer.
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
