import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ReactNode } from "react"
import { View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import {
  countByStatusFilter,
  THREAD_STATUS_FILTER_LABEL,
  THREAD_STATUS_FILTERS,
  type ThreadStatusFilter,
  threadStatusFilterFromMenuEvent
} from "../status/statusFilter"
import { useHomeListOptions } from "./threadListPreferences"

/** Chooses which conversations a list shows, and tells how many there are of each kind. */
export function StatusFilterMenu({
  children,
  filter,
  isInHeader = false,
  label,
  onChange,
  threads
}: {
  readonly filter: ThreadStatusFilter
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly onChange: (filter: ThreadStatusFilter) => void
  /** True for a menu in a header: its button looks like the others there. Elsewhere it looks like the search beside it. */
  readonly isInHeader?: boolean | undefined
  /** What its button is called, where the menu is not only there to filter. */
  readonly label?: string
  /** What opens the menu in place of that button. */
  readonly children?: ReactNode
}) {
  const counts = countByStatusFilter(threads)
  return (
    <ControlPillMenu
      accessibilityLabel={
        label ?? (filter === "all" ? "筛选会话" : `筛选会话：${THREAD_STATUS_FILTER_LABEL[filter]}`)
      }
      actions={THREAD_STATUS_FILTERS.map((id) => ({
        id,
        title: `${THREAD_STATUS_FILTER_LABEL[id]} ${counts[id]}`,
        state: id === filter ? "on" : "off"
      }))}
      onPressAction={({ nativeEvent }) => {
        const chosen = threadStatusFilterFromMenuEvent(nativeEvent.event)
        if (chosen !== null) onChange(chosen)
      }}
    >
      {children ?? (
        <View
          className={joinClasses(
            "items-center justify-center rounded-full",
            isInHeader ? "h-11 w-11 bg-subtle" : "h-12 w-12 border border-border-subtle bg-card"
          )}
        >
          <SymbolView
            name={
              filter === "all"
                ? "line.3.horizontal.decrease.circle"
                : "line.3.horizontal.decrease.circle.fill"
            }
            size={20}
            tintColorClassName={isInHeader ? "accent-foreground" : "accent-icon"}
          />
        </View>
      )}
    </ControlPillMenu>
  )
}

/** The menu for all conversations. Their lists share what is chosen in it. */
export function HomeStatusFilter({
  isInHeader,
  threads
}: {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly isInHeader?: boolean
}) {
  const { setStatusFilter, statusFilter } = useHomeListOptions()
  return (
    <StatusFilterMenu
      threads={threads.filter(({ archivedAt }) => archivedAt === null)}
      filter={statusFilter}
      onChange={setStatusFilter}
      isInHeader={isInHeader}
    />
  )
}
