import { useAtomValue } from "@effect/atom-react/Hooks"
import type { LegendListRef } from "@legendapp/list/react-native"
import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import {
  type ComponentProps,
  type ComponentType,
  type ReactElement,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useRef,
  useState
} from "react"
import { ScrollView, View } from "react-native"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useServerConfigs } from "../../connection/environmentServers"
import { ThreadBesideListContext } from "../../frame/navigation/selectedThread"
import { editingQueuedMessageIdsAtom, queuedThreadKeysAtom } from "../../outbox/queue/threadOutboxManager"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { useSwipe } from "../../theme/views/swipe/swipeContext"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { leavingThreadsAtom } from "../changes/leavingThreads"
import type { ConversationLists } from "../conversationLists"
import { rowId } from "../order/threadMoves"
import { useProjectTitle } from "../projects/useProjectTitle"
import type { ConversationListRowProps } from "../rows/ConversationListRow"
import type { PendingTaskRowProps } from "../rows/pendingTaskParts"
import { ThreadListV2SectionDivider } from "../rows/SectionDivider"
import { ThreadListV2PendingRow } from "../rows/ThreadListV2PendingRow"
import { type RowMenuRequest, ThreadListV2Row } from "../rows/ThreadListV2Row"
import type { ThreadListV2ListItem } from "../sections/threadListEntries"
import { threadSearchMatchKey } from "../sections/threadSearchKeys"
import { threadDisplayTitle, type ThreadListV2Item } from "../sections/threadSections"
import type { ThreadStatusFilter } from "../status/statusFilter"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { reconnectComputers } from "./reconnectComputers"
import { RowMenu } from "./RowMenu"
import { type ListNarrowing, useThreadListEntries } from "./useThreadListEntries"
import { searchedComputers, useThreadSearch } from "./useThreadSearch"
import { WaitingTasksLine } from "./WaitingTasksLine"
import { whyNoneFound, whyNotAllFound } from "./whyNoneFound"

type ShelfEntry = Extract<ThreadListV2ListItem, { readonly count: number }>

/** What is different where the list is not drawn as on phones. */
export interface ConversationListLook {
  /** Leaves out what is folded away, and may end with something that brings it back. */
  readonly fold: (entries: ReadonlyArray<ThreadListV2ListItem>) => {
    readonly entries: ReadonlyArray<ThreadListV2ListItem>
    readonly foot: ReactElement | undefined
  }
  readonly faces: Readonly<Record<ThreadListV2Item["variant"], ComponentType<ConversationListRowProps>>>
  readonly PendingRow: ComponentType<PendingTaskRowProps>
  readonly renderShelf: (entry: ShelfEntry) => ReactElement
}

export interface ConversationListProps extends ConversationLists {
  /** If given, only the conversations of this case are listed. */
  readonly projectFilter?: ScopedProjectRef | undefined
  readonly narrowedTo?: ListNarrowing | undefined
  readonly searchQuery: string
  readonly statusFilter: ThreadStatusFilter
  /** Stands above the first row and scrolls with it. */
  readonly header?: ReactElement | undefined
  /** Shown if the list is empty, and neither a filter nor a search is the reason. */
  readonly emptyState: ReactElement
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  readonly onSelectPendingTask: (task: PendingNewTask) => void
  /** The room that is kept free below the last row. */
  readonly bottomInset: number
  readonly onScroll?: ((offset: number) => void) | undefined
  /** How the list looks, if not as on phones. */
  readonly look?: ConversationListLook | undefined
  /** Called when the list is pulled down. Absent: all computers are connected anew. */
  readonly refresh?: (() => Promise<unknown>) | undefined
}

type ThreadEntry = Extract<ThreadListV2ListItem, { readonly type: "v2-thread" }>

/** About how many rows are visible without scrolling. */
const SEEN_AT_ONCE = 6

/** Leaves room for some rows around the one that is scrolled to. */
const ROOM_AROUND = { start: 128, end: 128 }

const SHELVES = { "v2-snoozed-shelf": "已暂停", "v2-settled-shelf": "已收起" } as const

/** The phases in which a computer is marked as present or absent. During the first attempt neither is known. */
const KNOWN: ReadonlySet<ConnectionPresentation["phase"]> = new Set([
  "connected",
  "reconnecting",
  "offline",
  "error"
])

interface EntriesProps extends ComponentProps<typeof LongList<ThreadListV2ListItem>> {
  readonly ref: RefObject<LegendListRef | null>
  readonly isSearched: boolean
}

/**
 * Keeps the conversation beside the list in sight when it was not chosen here: after a reload, or when a foldable opens.
 * What was searched for begins at its top.
 */
function Entries({ isSearched, ref, ...list }: EntriesProps) {
  const beside = use(ThreadBesideListContext)
  const isSeen = useIsSeen()
  const findBeside = () =>
    isSearched || beside === null
      ? -1
      : list.data.findIndex(
          (entry) =>
            entry.type === "v2-thread" &&
            entry.item.thread.id === beside.threadId &&
            entry.item.thread.environmentId === beside.environmentId
        )
  const [initialLine] = useState(findBeside)
  /** A list that another screen covers has no height, and cannot scroll. It gets its height back a moment after it is seen again. */
  const [hasHeight, setHasHeight] = useState(false)
  const shown = useRef(beside)
  const showBeside = useEffectEvent(() => {
    const index = findBeside()
    if (index >= 0)
      void ref.current?.scrollIndexIntoView({ index, animated: false, viewportMargin: ROOM_AROUND })
  })
  useEffect(() => {
    if (!isSeen || !hasHeight || shown.current === beside) return
    const frame = requestAnimationFrame(() => {
      shown.current = beside
      showBeside()
    })
    return () => cancelAnimationFrame(frame)
  }, [beside, hasHeight, isSeen])
  return (
    <LongList
      ref={ref}
      {...list}
      onLayout={({ nativeEvent }) => setHasHeight(nativeEvent.layout.height > 0)}
      {...(initialLine >= SEEN_AT_ONCE && {
        initialScrollIndex: { index: initialLine, viewPosition: 0.4 }
      })}
    />
  )
}

function Rows(props: ConversationListProps) {
  const { bottomInset, emptyState, header, look, onScroll, projectFilter = null, projects } = props
  const { narrowedTo, onSelectPendingTask, onSelectThread, searchQuery, statusFilter, threads } = props
  const refreshControl = usePullToRefresh(props.refresh ?? reconnectComputers)
  const searchedId = projectFilter?.environmentId ?? narrowedTo?.environmentId
  const swipe = useSwipe()
  const { environments } = useTabEnvironments()
  const configs = useServerConfigs()
  const queued = useAtomValue(queuedThreadKeysAtom)
  const leaving = useAtomValue(leavingThreadsAtom)
  const halfChanged = useAtomValue(editingQueuedMessageIdsAtom)
  const [menu, setMenu] = useState<RowMenuRequest | null>(null)

  const inScope = environments.filter(({ environmentId }) => (searchedId ?? environmentId) === environmentId)
  const searched = searchedComputers(inScope)
  const search = useThreadSearch(searched, searchQuery)
  const { matches } = search
  const matchedThreadKeys: ReadonlySet<string> = new Set(matches.keys())
  const scope = { threads, projectFilter, narrowedTo, statusFilter, searchQuery, matchedThreadKeys }
  const { entries: all, now } = useThreadListEntries(scope)

  const titleOf = useProjectTitle(projects)
  const list = useRef<LegendListRef>(null)

  const { entries, foot } = look?.fold(all) ?? { entries: all, foot: undefined }
  const PendingRow = look?.PendingRow ?? ThreadListV2PendingRow
  const projectTitle = (of: ScopedThreadShell | PendingNewTask) =>
    projectFilter === null ? titleOf(of) : null
  // With one computer there is nothing to tell apart.
  const labels = new Map(
    environments.length > 1 ? environments.map(({ environmentId, label }) => [environmentId, label]) : []
  )

  const presence = new Map(
    environments.flatMap(({ connectionState, environmentId }) =>
      labels.size > 0 && KNOWN.has(connectionState)
        ? [[environmentId, connectionState === "connected"] as const]
        : []
    )
  )

  const surroundings = ({ item: { pinned, thread }, snoozeWakeLabelText }: ThreadEntry) => ({
    title: projectFilter === null ? thread.title : threadDisplayTitle(thread),
    projectTitle: projectTitle(thread),
    environmentLabel: labels.get(thread.environmentId) ?? null,
    isComputerThere: presence.get(thread.environmentId),
    hasQueuedMessages: queued.has(rowId(thread)),
    isPinned: pinned,
    wakeLabel: snoozeWakeLabelText
  })
  const firstTask = entries.findIndex(({ type }) => type === "v2-pending")
  const isConnected = ({ environmentId }: PendingNewTask) =>
    environments.some(
      (computer) => computer.environmentId === environmentId && computer.connectionState === "connected"
    )
  const waitingCount = entries.filter(
    (entry) =>
      entry.type === "v2-pending" &&
      entry.pendingTask.kind === "pending" &&
      (halfChanged.has(entry.pendingTask.message.messageId) || !isConnected(entry.pendingTask))
  ).length
  /** Changes when a row comes, and when an agent asks something below its row: either moves what follows. */
  const news = entries.map((entry) => {
    const { hasPendingApprovals, hasPendingUserInput } = entry.type === "v2-thread" ? entry.item.thread : {}
    return hasPendingApprovals || hasPendingUserInput ? `${entry.key}?` : entry.key
  })
  const selectTask = (task: PendingNewTask) => {
    if (!swipe?.close()) onSelectPendingTask(task)
  }

  const renderItem = ({ item: entry }: { readonly item: ThreadListV2ListItem }) => {
    switch (entry.type) {
      case "v2-thread": {
        const { thread } = entry.item
        return (
          <ThreadListV2Row
            item={entry.item}
            now={now}
            capabilities={configs.get(thread.environmentId)?.environment.capabilities}
            {...surroundings(entry)}
            searchMatch={matches.get(threadSearchMatchKey(thread.environmentId, thread.id))}
            searchQuery={searchQuery}
            isLeaving={leaving.has(rowId(thread))}
            onSelectThread={onSelectThread}
            onOpenMenu={setMenu}
            Face={look?.faces[entry.item.variant]}
          />
        )
      }
      case "v2-pending":
        return (
          <>
            {entry.showPendingDivider && (
              <ThreadListV2SectionDivider label="未发送" isNarrow={look !== undefined} />
            )}
            <PendingRow
              pendingTask={entry.pendingTask}
              projectTitle={projectTitle(entry.pendingTask)}
              environmentLabel={labels.get(entry.pendingTask.environmentId) ?? null}
              onSelectPendingTask={selectTask}
            />
          </>
        )
      default:
        return (
          look?.renderShelf(entry) ?? (
            <ThreadListV2SectionDivider label={`${SHELVES[entry.type]}（${entry.count}）`} />
          )
        )
    }
  }

  const isSearched = searchQuery.trim() !== ""
  const isComplete = searched.length === inScope.length
  const whyNotAll = isSearched ? whyNotAllFound(search, isComplete) : null

  const empty = () => {
    if (isSearched) {
      const note = <ListNote text={whyNoneFound(search, isComplete)} />
      return search.isSearching ? <AfterAMoment>{note}</AfterAMoment> : note
    }
    // Without any conversation, the filter is not the reason.
    return statusFilter === "all" || threads.length === 0 ? (
      emptyState
    ) : (
      <ListNote text="没有符合筛选的会话" />
    )
  }
  return (
    <>
      <NewsGuard news={news.join()} />
      {entries.length === 0 && header && (
        <ScrollView
          refreshControl={refreshControl}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          contentContainerStyle={{ paddingBottom: bottomInset }}
        >
          {header}
          {empty()}
        </ScrollView>
      )}
      {entries.length === 0 && !header && empty()}
      {waitingCount > 0 && firstTask > SEEN_AT_ONCE && (
        <AfterAMoment>
          <WaitingTasksLine
            count={waitingCount}
            onPress={() => void list.current?.scrollToIndex({ index: firstTask, animated: false })}
          />
        </AfterAMoment>
      )}
      {entries.length > 0 && (
        <Entries
          ref={list}
          isSearched={isSearched}
          data={entries}
          keyExtractor={({ key }) => key}
          getItemType={({ type }) => type}
          estimatedItemSize={64}
          {...(header && { ListHeaderComponent: header })}
          {...((foot || whyNotAll) && {
            ListFooterComponent: (
              <View>
                {foot}
                {whyNotAll !== null && (
                  <AfterAMoment>
                    <ListNote text={whyNotAll} />
                  </AfterAMoment>
                )}
              </View>
            )
          })}
          refreshControl={refreshControl}
          contentContainerStyle={{ paddingBottom: bottomInset }}
          onScroll={({ nativeEvent }) => onScroll?.(nativeEvent.contentOffset.y)}
          renderItem={renderItem}
        />
      )}
      {menu && <RowMenu request={menu} onClose={() => setMenu(null)} />}
    </>
  )
}

/** Conversations in their places: what needs the user, what is under way, what rests and what is done. */
export function ConversationList(props: ConversationListProps) {
  return (
    <SwipeArea>
      <Rows {...props} />
    </SwipeArea>
  )
}
