import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { PlusMenu } from "../../frame/PlusMenu"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { AppText } from "../../theme/text/AppText"
import { useNow } from "../../theme/useNow"
import { FilterChip } from "../../theme/views/FilterChip"
import { ListNote } from "../../theme/views/ListNote"
import { Screen } from "../../theme/views/Screen"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { useWorkbenchData } from "../data/useWorkbenchData"
import { useWorkbenchToggle } from "../data/useWorkbenchToggle"
import {
  allTodoItems,
  filterTodoGroups,
  todoCounts,
  todoSummary,
  type WorkbenchTodoFilter,
  type WorkbenchTodoGroups
} from "../rules/toDo"
import { collectWorkbenchItems } from "../rules/workbenchItems"
import { SectionHeading } from "../views/SectionHeading"
import { SwipedTodoRows } from "../views/SwipedTodoRows"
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

/** Everything that is to be done, in all cases or in one. */
export default function WorkbenchTasksRouteScreen() {
  const given = useRouteText("WorkbenchTasks")
  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  const isOfOneCase = environmentId !== null && projectId !== null
  const isFocused = useIsFocused()
  const { refresh, sources } = useWorkbenchData(isFocused)
  const toggle = useWorkbenchToggle()
  const openCase = useOpenCase()
  const refreshControl = usePullToRefresh(refresh)
  const today = localDateKey(new Date(useNow(isFocused)))
  const [filter, setFilter] = useState<WorkbenchTodoFilter>("all")

  const items = collectWorkbenchItems(sources, today).filter(
    ({ target }) =>
      !isOfOneCase || (target?.environmentId === environmentId && target.projectId === projectId)
  )
  const projectTitle = isOfOneCase ? (items[0]?.projectTitle ?? null) : null
  const groups = allTodoItems(items, today, toggle.keptIds)
  const counts = todoCounts(groups, today)
  const shown = filterTodoGroups(groups, filter, today)
  const sections = SECTIONS.filter(([section]) => shown[section].length > 0)
  return (
    <Screen
      title="待办"
      refreshControl={refreshControl}
      trailing={
        <PlusMenu context={{ environmentId, projectId, projectTitle }}>
          <View className="h-11 w-11 items-center justify-center rounded-full bg-subtle">
            <SymbolView name="plus" tintColorClassName="accent-foreground" />
          </View>
        </PlusMenu>
      }
    >
      <AppText className="px-1 text-xs tabular-nums text-foreground-muted">
        {todoSummary(counts, isOfOneCase)}
      </AppText>
      <View className="flex-row flex-wrap gap-2">
        {(Object.keys(FILTERS) as Array<WorkbenchTodoFilter>).map((key) => (
          <FilterChip
            key={key}
            label={FILTERS[key].label}
            count={counts[key]}
            isChosen={key === filter}
            onPress={() => setFilter(key)}
          />
        ))}
      </View>
      {sections.length === 0 && (
        <ListNote text={isOfOneCase && filter === "all" ? "本案没有未完成待办" : FILTERS[filter].none} />
      )}
      {sections.map(([section, title]) => (
        <View key={section}>
          <SectionHeading title={title} count={shown[section].filter(({ completed }) => !completed).length} />
          <SwipedTodoRows items={shown[section]} today={today} toggle={toggle} onOpen={openCase} />
        </View>
      ))}
    </Screen>
  )
}
