import { View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { ControlPill } from "../../../theme/views/ControlPill"
import { FilterRow } from "../../../theme/views/FilterRow"
import {
  THREAD_STATUS_FILTER_LABEL,
  THREAD_STATUS_FILTERS,
  type ThreadStatusFilter
} from "../../../thread-list/status/statusFilter"

const FILTERS = THREAD_STATUS_FILTERS.map((filter) => [filter, THREAD_STATUS_FILTER_LABEL[filter]] as const)

export function CaseThreadsFilterHeader({
  onAsk,
  onStatusFilterChange,
  statusFilter
}: {
  /** Undefined if the page's own bar has the button for a new conversation. */
  readonly onAsk: (() => void) | undefined
  readonly statusFilter: ThreadStatusFilter
  readonly onStatusFilterChange: (filter: ThreadStatusFilter) => void
}) {
  return (
    <View className={joinClasses("flex-row items-center", onAsk && "pr-4")}>
      <FilterRow filters={FILTERS} chosen={statusFilter} onChoose={onStatusFilterChange} />
      {onAsk && <ControlPill variant="neutral" icon="plus" label="新对话" onPress={onAsk} />}
    </View>
  )
}
