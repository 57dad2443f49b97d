import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useIsFocused } from "@react-navigation/native"
import { useEffect, useEffectEvent, useState } from "react"
import { View } from "react-native"
import { useArchivedThreadSnapshots } from "../../connection/archivedThreadSnapshots"
import { missingUntilBack, NO_NETWORK, whyAway } from "../../connection/away"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import type { WorkspaceEnvironment } from "../../connection/computers/workspaceState"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { useProjects } from "../../connection/environmentProjects"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { joinClasses } from "../../theme/joinClasses"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { AppText } from "../../theme/text/AppText"
import { useNow } from "../../theme/time/useNow"
import { ControlPill } from "../../theme/views/ControlPill"
import { Waiting } from "../../theme/views/EmptyState"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import type { MenuActionItem } from "../../theme/views/menu/menuActions"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { SearchField } from "../../theme/views/SearchField"
import { SpokenAlert } from "../../theme/views/SpokenAlert"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { refreshArchivedThreadsForEnvironment } from "../actions/threadListActions"
import { leavingThreadsAtom, showLeavingThreads } from "../changes/leavingThreads"
import { ArchivedThreadRow } from "./ArchivedThreadRow"
import { type ArchiveOrder, flattenArchivedThreads } from "./archivedThreads"

const ALL = "environment:all"

const ORDERS = { newest: "最新在前", oldest: "最早在前" } as const satisfies Record<ArchiveOrder, string>

function ArchivedFilterChip({
  accessibilityLabel,
  actions,
  isNarrowing = false,
  label,
  onChoose
}: {
  /** True if the choice leaves something out of the list. */
  readonly isNarrowing?: boolean
  readonly label: string
  readonly accessibilityLabel: string
  readonly actions: ReadonlyArray<MenuActionItem>
  readonly onChoose: (id: string) => void
}) {
  return (
    <ControlPillMenu
      accessibilityLabel={accessibilityLabel}
      actions={actions}
      onPressAction={({ nativeEvent }) => onChoose(nativeEvent.event)}
    >
      <View
        className={joinClasses(
          "h-11 justify-center rounded-full px-4",
          isNarrowing ? "bg-foreground" : "bg-subtle"
        )}
      >
        <AppText numberOfLines={1} className={joinClasses("text-sm", isNarrowing && "text-screen")}>
          {label}
        </AppText>
      </View>
    </ControlPillMenu>
  )
}

function ArchiveError({ message, onRetry }: { readonly message: string; readonly onRetry: () => void }) {
  return (
    <View accessibilityRole="alert" className="mx-4 my-2 items-start gap-2 rounded-2xl bg-card p-4">
      <SpokenAlert text={`无法加载全部归档，${message}`} />
      <AppText className="font-orvel-semibold text-base">无法加载全部归档</AppText>
      <AppText className="text-sm text-foreground-muted">{message}</AppText>
      <ControlPill variant="neutral" label="重试" onPress={onRetry} />
    </View>
  )
}

/** Why the list may lack archived conversations. Null while no computer is away. */
const whyNotAll = (away: ReadonlyArray<WorkspaceEnvironment>, listedCount: number): string | null => {
  if (away.length === 0) return null
  if (away.length === listedCount) return whyAway()
  return missingUntilBack(
    away.map(({ environmentLabel }) => environmentLabel),
    "归档"
  )
}

/** What was archived on any of the computers, and the way back into the list. */
export default function ArchivedThreadsRouteScreen() {
  const goBack = useGoBack("chats")
  const now = useNow()
  const { bottom } = useSafeAreaInsets()
  const { environments } = useTabEnvironments()
  const [searchQuery, setSearchQuery] = useState("")
  const [environmentId, setEnvironmentId] = useState<EnvironmentId | null>(null)
  const [order, setOrder] = useState<ArchiveOrder>("newest")
  const leaving = useAtomValue(leavingThreadsAtom)
  const isPhoneOffline = useIsPhoneOffline()

  const ids = environments.map((computer) => computer.environmentId)
  const { error: loadError, isLoading, snapshots } = useArchivedThreadSnapshots(ids)
  const { environments: connections } = useWorkspaceState()
  const listed = connections.filter((each) => (environmentId ?? each.environmentId) === each.environmentId)
  const untold = listed.filter((each) => !snapshots.some((told) => told.environmentId === each.environmentId))
  // These computers could not be reached. Their answer may only come tomorrow, so the list does not wait for it.
  const away = untold.filter(
    ({ connectionError, connectionState }) =>
      isPhoneOffline || (connectionState !== "connected" && connectionError !== null)
  )
  const refresh = () => ids.forEach(refreshArchivedThreadsForEnvironment)
  const refreshNow = useEffectEvent(refresh)
  const refreshControl = usePullToRefresh(async () => refresh())
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!isFocused) return
    refreshNow()
    return showLeavingThreads()
  }, [isFocused])

  const environmentLabels = new Map(environments.map((computer) => [computer.environmentId, computer.label]))
  const projects = useProjects()
  const rows = flattenArchivedThreads({
    snapshots,
    projects,
    environmentLabels,
    environmentId,
    searchQuery,
    order
  })
  const error = loadError ?? whyNotAll(away, listed.length)
  const isFirstLoad = isLoading && untold.length > 0 && rows.length === 0 && error === null
  // Computers that have not answered may well have archived conversations.
  const isUnknown = untold.length > 0 && error !== null
  const count = isUnknown ? "" : `${rows.length} 条`
  const isFiltered = searchQuery.trim() !== "" || environmentId !== null
  const computer = environmentId === null ? "所有电脑" : (environmentLabels.get(environmentId) ?? "所选电脑")

  const header = (
    <View className="gap-2 pb-1">
      <View className="flex-row px-4 pt-1">
        <SearchField label="搜索已归档会话" value={searchQuery} onChange={setSearchQuery} />
      </View>
      <View className="flex-row flex-wrap items-center gap-2 px-4">
        <ArchivedFilterChip
          label={computer}
          isNarrowing={environmentId !== null}
          accessibilityLabel={`筛选电脑：${computer}`}
          actions={[
            { id: ALL, title: "所有电脑", state: environmentId === null ? "on" : "off" },
            ...environments.map(({ environmentId: id, fullName }): MenuActionItem => ({
              id,
              title: fullName,
              state: id === environmentId ? "on" : "off"
            }))
          ]}
          onChoose={(chosen) => setEnvironmentId(ids.find((id) => id === chosen) ?? null)}
        />
        <ArchivedFilterChip
          label={ORDERS[order]}
          accessibilityLabel={`排序方式：${ORDERS[order]}`}
          actions={(["newest", "oldest"] as const).map((id) => ({
            id,
            title: ORDERS[id],
            state: id === order ? "on" : "off"
          }))}
          onChoose={(chosen) => setOrder(chosen === "oldest" ? "oldest" : "newest")}
        />
        <AppText className="ml-auto text-sm tabular-nums text-foreground-muted">
          {isFirstLoad ? "正在加载…" : count}
        </AppText>
      </View>
      {error !== null && <ArchiveError message={isPhoneOffline ? NO_NETWORK : error} onRetry={refresh} />}
    </View>
  )
  const empty = isFirstLoad ? (
    <Waiting text="正在加载归档…" />
  ) : (
    !isUnknown && (
      <ListNote text={isFiltered ? "没有匹配的已归档会话，换个关键词或电脑试试" : "还没有已归档会话"} />
    )
  )
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader title="已归档会话" onBack={goBack} />
      <View className="w-full max-w-[672px] flex-1 self-center">
        {header}
        {rows.length === 0 ? (
          empty
        ) : (
          <SwipeArea>
            <LongList
              data={rows}
              keyExtractor={({ key }) => key}
              estimatedItemSize={72}
              refreshControl={refreshControl}
              contentContainerStyle={{ paddingBottom: bottom + 24 }}
              renderItem={({ item }) => (
                <ArchivedThreadRow
                  row={item}
                  now={now}
                  isLeaving={leaving.has(item.key)}
                  environmentLabel={
                    environments.length > 1 && environmentId === null
                      ? (environmentLabels.get(item.thread.environmentId) ?? null)
                      : null
                  }
                />
              )}
            />
          </SwipeArea>
        )}
      </View>
    </View>
  )
}
