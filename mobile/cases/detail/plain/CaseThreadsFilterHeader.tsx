import { ScrollView, View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { ControlPill } from "../../../theme/views/ControlPill"
import { FilterChip } from "../../../theme/views/FilterChip"
import {
  THREAD_STATUS_FILTER_LABEL,
  THREAD_STATUS_FILTERS,
  type ThreadStatusFilter
} from "../../../thread-list/status/statusFilter"

export function CaseThreadsFilterHeader({
  onAsk,
  onStatusFilterChange,
  statusFilter
}: {
  /** Left out where the page's own bar begins a conversation. */
  readonly onAsk: (() => void) | undefined
  readonly statusFilter: ThreadStatusFilter
  readonly onStatusFilterChange: (filter: ThreadStatusFilter) => void
}) {
  return (
    <View className={joinClasses("flex-row items-center", onAsk && "pr-4")}>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerClassName="gap-2 px-4 py-2"
      >
        {THREAD_STATUS_FILTERS.map((filter) => (
          <FilterChip
            key={filter}
            label={THREAD_STATUS_FILTER_LABEL[filter]}
            isChosen={filter === statusFilter}
            onPress={() => onStatusFilterChange(filter)}
          />
        ))}
      </ScrollView>
      {onAsk && <ControlPill variant="neutral" icon="plus" label="新对话" onPress={onAsk} />}
    </View>
  )
}
