import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { Pressable, View } from "react-native"
import { computerPreferences } from "../../connection/computers/computerPreferences"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProjects } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../../pairing/pairingRoutes"
import { choose, usePreferences } from "../../persistence/preferencesState"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { relativeTime } from "../../theme/relativeTime"
import { AppText } from "../../theme/text/AppText"
import { useNow } from "../../theme/useNow"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { EmptyState } from "../../theme/views/EmptyState"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { buildCaseListEntries, WORKBENCH_PROJECT_ID } from "../../thread-list/caseListEntries"
import { timeOf } from "../../thread-list/order/threadOrder"
import { activityTime } from "../../thread-list/status/conversationStatus"
import { ComputerSections } from "./ComputerSections"
import { type ComputerTab, resolveComputerRouteSelection } from "./computerSelection"

interface Row {
  readonly key: string
  readonly title: string
  readonly detail: string
  readonly open: () => void
}

/** The conversations of a computer that belong to no case, or its cases; the latest first. */
const useRows = (environmentId: EnvironmentId, tab: ComputerTab): ReadonlyArray<Row> => {
  const navigation = useNavigation()
  const now = useNow()
  const threads = useThreadShells().filter(
    (thread) => thread.environmentId === environmentId && thread.archivedAt === null
  )
  const projects = useProjects().filter((project) => project.environmentId === environmentId)
  if (tab === "cases") {
    return buildCaseListEntries({ projects, threads }).map(
      ({ latestActivityAt, projectId, threadCount, title }) => ({
        key: projectId,
        title,
        detail: [`${threadCount} 个会话`, latestActivityAt && relativeTime(latestActivityAt, now)]
          .filter(Boolean)
          .join(" · "),
        open: () => navigation.navigate("CaseThreads", { environmentId, projectId })
      })
    )
  }
  return threads
    .filter(({ projectId }) => projectId === WORKBENCH_PROJECT_ID)
    .toSorted((a, b) => timeOf(activityTime(b)) - timeOf(activityTime(a)))
    .map((thread) => ({
      key: thread.id,
      title: thread.title,
      detail: relativeTime(activityTime(thread), now),
      open: () => navigation.navigate("Thread", { environmentId, threadId: thread.id, from: "list" })
    }))
}

function ComputerRow({ row, icon }: { readonly row: Row; readonly icon: "folder" | "bubble.left" }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${row.title}，${row.detail}`}
      onPress={row.open}
      className="min-h-16 flex-row items-center gap-3 px-4 py-2.5 active:bg-subtle"
    >
      <SymbolView name={icon} size={20} tintColorClassName="accent-icon" />
      <View className="min-w-0 flex-1">
        <AppText numberOfLines={1} className="font-orvel-medium text-base">
          {row.title}
        </AppText>
        <AppText numberOfLines={1} className="text-sm text-foreground-muted">
          {row.detail}
        </AppText>
      </View>
    </Pressable>
  )
}

function Computer({
  environmentId,
  tab
}: {
  readonly environmentId: EnvironmentId
  readonly tab: ComputerTab
}) {
  const { bottom } = useSafeAreaInsets()
  const rows = useRows(environmentId, tab)
  if (rows.length === 0) {
    return (
      <AfterAMoment>
        <AppText className="px-4 py-10 text-center text-base text-foreground-muted">
          {tab === "cases" ? "还没有案件" : "还没有对话"}
        </AppText>
      </AfterAMoment>
    )
  }
  return (
    <LongList
      key={`${environmentId} ${tab}`}
      data={rows}
      keyExtractor={({ key }) => key}
      estimatedItemSize={64}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
      renderItem={({ item }) => <ComputerRow row={item} icon={tab === "cases" ? "folder" : "bubble.left"} />}
    />
  )
}

/** One computer at a time: what was talked about there, and its cases. */
export default function ComputerRouteScreen() {
  const navigation = useNavigation()
  const asked = useRouteText("Computer")("tab")
  const last = usePreferences(computerPreferences)
  const computers = useTabEnvironments().environments.toSorted((a, b) => a.label.localeCompare(b.label, "zh"))
  const { environmentId, tab } = resolveComputerRouteSelection({
    preferredEnvironmentId: last?.computerRouteEnvironmentId,
    preferredTab: asked ?? last?.computerRouteTab,
    availableEnvironmentIds: computers.map((computer) => computer.environmentId)
  })
  // What a link asks for is chosen once; from then on the user decides.
  useEffect(() => {
    if (asked === null) return
    if (asked === "conversation" || asked === "cases")
      choose(computerPreferences, { computerRouteTab: asked })
    navigation.setParams({ tab: undefined })
  }, [asked, navigation])
  return (
    <View className="flex-1 bg-screen">
      {environmentId === undefined ? (
        <View className="flex-1 justify-center">
          <EmptyState
            variant="plain"
            title="还没有电脑"
            detail="电脑上的对话和案件会显示在这里"
            actionLabel="添加电脑"
            onAction={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
          />
        </View>
      ) : (
        <View className={`min-h-0 flex-1 ${READING_WIDTH}`}>
          <ComputerSections computers={computers} selectedId={environmentId} tab={tab} />
          <Computer environmentId={environmentId} tab={tab} />
        </View>
      )}
    </View>
  )
}
