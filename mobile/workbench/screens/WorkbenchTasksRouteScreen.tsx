import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { useProject } from "../../connection/environmentProjects"
import { PlusMenu } from "../../frame/PlusMenu"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { NewsGuard } from "../../theme/presses/NewsGuard"
import { AppText } from "../../theme/text/AppText"
import { lastOfWeek, localDateKey } from "../../theme/time/calendarDate"
import { useNow } from "../../theme/time/useNow"
import { Waiting } from "../../theme/views/EmptyState"
import { FilterChip } from "../../theme/views/FilterChip"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { READING_WIDTH } from "../../theme/views/Screen"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { SwipeArea } from "../../theme/views/swipe/SwipeArea"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { useWorkbenchData } from "../data/useWorkbenchData"
import { useWorkbenchToggle } from "../data/useWorkbenchToggle"
import { whyNoDatesAtom, whyNotAllDatesAtom, workbenchItemsAtom } from "../data/workbenchAtom"
import {
  allTodoItems,
  filterTodoGroups,
  todoCounts,
  todoSubrowText,
  type WorkbenchTodoFilter,
  type WorkbenchTodoGroups
} from "../rules/toDo"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { OlderComputers } from "../views/OlderComputers"
import { ReportLines } from "../views/ReportLines"
import { SwipedTodoRow } from "../views/SwipedTodoRows"
import { useOpenCase } from "../views/useOpenCase"

const FILTERS: Readonly<Record<WorkbenchTodoFilter, { readonly label: string; readonly none: string }>> = {
  all: { label: "全部", none: "没有待办" },
  overdue: { label: "逾期", none: "没有逾期的待办" },
  thisWeek: { label: "本周", none: "本周没有到期的待办" },
  undated: { label: "未定期", none: "没有未定期的待办" }
}

const SECTIONS: ReadonlyArray<readonly [keyof WorkbenchTodoGroups, title: string]> = [
  ["urgent", "紧急与逾期"],
  ["recent", "近期"],
  ["undated", "未定期"]
]

type Row =
  | { readonly key: string; readonly title: string; readonly count: number }
  | { readonly key: string; readonly item: WorkbenchItem }

/** Everything that is to be done, in all cases or in one. */
export default function WorkbenchTasksRouteScreen() {
  const given = useRouteText("WorkbenchTasks")
  const isFocused = useIsFocused()
  const { isConnecting, isLoading, refresh, reports } = useWorkbenchData(isFocused)
  const toggle = useWorkbenchToggle()
  const openCase = useOpenCase()
  const refreshControl = usePullToRefresh(refresh)
  const { bottom } = useSafeAreaInsets()
  const now = useNow(isFocused)
  const today = localDateKey(new Date(now))
  const days = { today, lastOfWeek: lastOfWeek(today) }
  const all = useAtomValue(workbenchItemsAtom(today))
  const [filter, setFilter] = useState<WorkbenchTodoFilter>("all")
  const goBack = useGoBack()

  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  const isOfOneCase = environmentId !== null && projectId !== null
  const items = all.filter(
    ({ target }) =>
      !isOfOneCase || (target?.environmentId === environmentId && target.projectId === projectId)
  )
  const asked = isOfOneCase ? reports.filter((each) => each.environmentId === environmentId) : reports
  const project = useProject(
    isOfOneCase
      ? { environmentId: EnvironmentId.make(environmentId), projectId: ProjectId.make(projectId) }
      : null
  )
  const groups = allTodoItems(items, today, toggle.kept)
  const counts = todoCounts(groups, days)
  const whyNotAll = useAtomValue(
    isOfOneCase ? whyNoDatesAtom(EnvironmentId.make(environmentId)) : whyNotAllDatesAtom
  )
  // A count of 0 shows only once all computers have sent their dates.
  const isCounted = (key: WorkbenchTodoFilter) => counts[key] > 0 || whyNotAll === null
  const shown = filterTodoGroups(groups, filter, days)
  const rows = SECTIONS.flatMap(([section, title]): ReadonlyArray<Row> => {
    const listed = shown[section]
    const count = listed.filter(({ completed }) => !completed).length
    return listed.length === 0
      ? []
      : [{ key: section, title, count }, ...listed.map((item) => ({ key: item.id, item }))]
  })
  const nothing = isOfOneCase && filter === "all" ? "本案没有未完成待办" : FILTERS[filter].none
  const { onToggle, undoId } = toggle
  return (
    <View className="flex-1 bg-screen">
      <NewsGuard news={rows.map(({ key }) => key).join()} />
      <AndroidScreenHeader
        title="待办"
        onBack={goBack}
        trailing={
          <PlusMenu context={{ environmentId, projectId, projectTitle: project?.title ?? null }}>
            <View className="h-11 w-11 items-center justify-center rounded-full bg-subtle">
              <SymbolView name="plus" tintColorClassName="accent-foreground" />
            </View>
          </PlusMenu>
        }
      />
      <View className="flex-1 px-4">
        <View className={`flex-1 ${READING_WIDTH}`}>
          <SwipeArea>
            <LongList
              data={rows}
              keyExtractor={({ key }) => key}
              estimatedItemSize={60}
              refreshControl={refreshControl}
              contentContainerStyle={{ paddingTop: 8, paddingBottom: bottom + 24 }}
              ListHeaderComponent={
                <View className="gap-4">
                  <View className="gap-0.5">
                    <AppText className="text-xs tabular-nums text-foreground-muted">
                      {isCounted("all") && todoSubrowText(counts, isOfOneCase)}
                    </AppText>
                    <ReportLines reports={asked} now={now} />
                    {!isOfOneCase && <OlderComputers />}
                  </View>
                  <View className="flex-row flex-wrap gap-2">
                    {(Object.keys(FILTERS) as Array<WorkbenchTodoFilter>).map((key) => (
                      <FilterChip
                        key={key}
                        label={FILTERS[key].label}
                        count={isCounted(key) ? counts[key] : undefined}
                        isChosen={key === filter}
                        onPress={() => setFilter(key)}
                      />
                    ))}
                  </View>
                </View>
              }
              ListEmptyComponent={
                isConnecting || isLoading ? <Waiting /> : <ListNote text={whyNotAll ?? nothing} />
              }
              renderItem={({ item: row }) =>
                "item" in row ? (
                  <SwipedTodoRow
                    item={row.item}
                    today={today}
                    canUndo={row.item.id === undoId}
                    onToggle={onToggle}
                    onOpen={openCase}
                  />
                ) : (
                  <View className="pt-4">
                    <SectionHeading title={row.title} count={row.count} />
                  </View>
                )
              }
            />
          </SwipeArea>
        </View>
      </View>
    </View>
  )
}
