import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { textFinder } from "@quarnix/shared/textFinder"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { useArchivedThreadSnapshots } from "../../connection/archivedThreadSnapshots"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { caseEntryKey } from "../../docket/caseListEntries"
import {
  activityTime,
  caseConversationSummary,
  resolveConversationStatus
} from "../../docket/conversationStatus"
import type { DecoratedCaseEntry } from "../../docket/decorateCaseEntries"
import { withComputer } from "../../docket/sharedCases"
import { timeOf } from "../../docket/threadOrder"
import { queuedThreadKeysAtom } from "../../outbox/queue/threadOutbox"
import { quickConversationsAtom } from "../../quick-chat/cells/quickChatAtoms"
import { askToDelete } from "../../quick-chat/conversation/changeConversation"
import { quickConversationDisplayTitle } from "../../quick-chat/conversations/conversationTexts"
import { useSyncsToComputer } from "../../quick-chat/conversations/useSyncsToComputer"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { useNow } from "../../theme/time/useNow"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { openSettings } from "../../theme/views/openSettings"
import { SearchField } from "../../theme/views/SearchField"
import { Segments } from "../../theme/views/Segments"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { confirmDeleteThread } from "../actions/threadListActions"
import { homeEmptyText } from "../homeEmptyText"
import { useThreadSearch } from "../list/useThreadSearch"
import { whyNoneFound } from "../list/whyNoneFound"
import { rowId } from "../order/threadMoves"
import { threadSearchMatchKey } from "../sections/threadSearchKeys"
import { buildActiveGroups, groupRecentByDay } from "./chatsDrawer"
import { DrawerRow, type DrawerRowItem } from "./DrawerRow"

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

/** Each is opened from the drawer, which then goes away. It says what it is at, unless that is done. */
const useConversationItem = (onLeave: () => void) => {
  const navigation = useNavigation()
  const queued = useAtomValue(queuedThreadKeysAtom)
  return (thread: ScopedThreadShell) => {
    const { environmentId, id: threadId, title } = thread
    const status = resolveConversationStatus(thread)
    const isQueued = queued.has(rowId(thread))
    return {
      summary: status === "ready" && !isQueued ? null : caseConversationSummary(thread, isQueued),
      hasFailed: status === "failed",
      key: `${environmentId} ${threadId}`,
      title,
      at: activityTime(thread),
      onPress: () => {
        onLeave()
        navigation.navigate("Thread", { environmentId, threadId, from: "list" })
      }
    }
  }
}

/** By its title, or by what was said in it, for which its computer is asked. */
const useSearch = (query: string) => {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const computers = environments.filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
  const reached = computers.filter(({ connectionState }) => connectionState === "connected")
  const search = useThreadSearch(
    reached.map(({ environmentId }) => environmentId),
    query
  )
  const finds = textFinder(query)
  return {
    finds,
    isSearched: query.trim() !== "",
    isFound: ({ environmentId, id, title }: ScopedThreadShell) =>
      finds(title) || search.matches.has(threadSearchMatchKey(environmentId, id)),
    whyNone: whyNoneFound(search, reached.length === computers.length)
  }
}

type Search = ReturnType<typeof useSearch>

interface ListedProps {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly search: Search
  readonly onLeave: () => void
}

interface ItemsProps extends Pick<ListedProps, "search"> {
  readonly items: ReadonlyArray<DrawerRowItem>
}

function Listed({ items, search }: ItemsProps) {
  const now = useNow()
  const { state } = useWorkspaceState()
  const whyEmpty = search.isSearched ? search.whyNone : homeEmptyText(state, 1).title
  return (
    <SwipeArea>
      <LongList
        data={items}
        keyExtractor={({ key }) => key}
        getItemType={({ kind }) => kind}
        estimatedItemSize={44}
        contentContainerStyle={{ paddingBottom: 16 }}
        ListEmptyComponent={<ListNote text={whyEmpty} />}
        renderItem={({ item }) => <DrawerRow item={item} now={now} />}
      />
    </SwipeArea>
  )
}

const caseNameOf = ({ environmentLabel, isShared, title }: DecoratedCaseEntry) =>
  withComputer(isShared ? environmentLabel : null, title)

interface ByCaseProps extends ListedProps {
  readonly expandedKeys: ReadonlySet<string>
  readonly onExpand: (key: string) => void
}

function ByCase({ expandedKeys, onExpand, onLeave, search, threads }: ByCaseProps) {
  const entries = useAtomValue(caseEntriesAtom)
  const conversation = useConversationItem(onLeave)
  const items = buildActiveGroups({ ...search, entries, threads, expandedKeys }).flatMap(
    ({ entry, hiddenCount, key, total, visible }): ReadonlyArray<DrawerRowItem> => [
      { kind: "case", key, title: caseNameOf(entry) },
      ...visible.map((thread) => ({ kind: "of-case" as const, ...conversation(thread) })),
      ...(hiddenCount > 0
        ? [{ kind: "more" as const, key: `${key} more`, total, onPress: () => onExpand(key) }]
        : [])
    ]
  )
  return <Listed items={items} search={search} />
}

function ByDay({ onLeave, search, threads }: ListedProps) {
  const navigation = useNavigation()
  const now = useNow()
  const entries = useAtomValue(caseEntriesAtom)
  const { value: quickConversations } = useAtomValue(quickConversationsAtom)
  const syncs = useSyncsToComputer()
  const conversation = useConversationItem(onLeave)
  const caseTitles = new Map(entries.map((entry) => [caseEntryKey(entry), caseNameOf(entry)]))
  const recent = [
    ...threads.filter(search.isFound).map((thread) => {
      const item = conversation(thread)
      const caseTitle = caseTitles.get(caseEntryKey(thread)) ?? null
      return {
        kind: "recent" as const,
        ...item,
        caseTitle,
        // Something stands below each title here.
        summary: item.summary ?? (caseTitle === null ? caseConversationSummary(thread, false) : null),
        livesOn: "computer" as const,
        onDelete: () => confirmDeleteThread(thread)
      }
    }),
    ...(quickConversations ?? [])
      .filter(({ title }) => search.finds(quickConversationDisplayTitle(title)))
      .map((quick) => ({
        kind: "recent" as const,
        key: quick.id,
        title: quickConversationDisplayTitle(quick.title),
        at: quick.lastActivityAt,
        caseTitle: null,
        summary: quick.isRunning ? "正在回答" : (quick.lastAnswerSnippet ?? "手机对话"),
        hasFailed: false,
        livesOn: "phone" as const,
        onPress: () => {
          onLeave()
          navigation.navigate("QuickChat", { conversationId: quick.id, fromList: true })
        },
        onDelete: () => askToDelete(quick, syncs)
      }))
  ]
  const found = recent.toSorted((a, b) => timeOf(b.at) - timeOf(a.at))
  const items = groupRecentByDay(found, ({ at }) => at, now).flatMap(
    ({ items: ofDay, key, label }): ReadonlyArray<DrawerRowItem> => [
      { kind: "day", key, title: label },
      ...ofDay
    ]
  )
  return <Listed items={items} search={search} />
}

function ArchiveLink({ onLeave }: { readonly onLeave: () => void }) {
  const navigation = useNavigation()
  const { environments } = useTabEnvironments()
  const { snapshots } = useArchivedThreadSnapshots(environments.map(({ environmentId }) => environmentId))
  const archived = snapshots.flatMap(({ snapshot }) =>
    snapshot.threads.filter(({ archivedAt }) => archivedAt)
  )
  return (
    <FootLink
      icon="tray"
      label="已归档会话"
      count={archived.length}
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
  const { hiddenEnvironmentIds } = useTabEnvironments()
  const entries = useAtomValue(caseEntriesAtom)
  const allThreads = useThreadShells()
  const [segment, setSegment] = useState<"active" | "recent">("active")
  const [query, setQuery] = useState("")
  const [expandedKeys, setExpandedKeys] = useState<ReadonlySet<string>>(new Set())
  const threads = allThreads.filter(
    ({ archivedAt, environmentId }) => archivedAt === null && !hiddenEnvironmentIds.has(environmentId)
  )
  const listed = { threads, search: useSearch(query), onLeave }
  return (
    <View className="min-h-0 flex-1">
      <View className="gap-3.5 px-[18px] pt-2.5">
        <View className="flex-row">
          <SearchField label="搜索会话" value={query} onChange={setQuery} />
        </View>
        <Segments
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
        <ByDay {...listed} />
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
