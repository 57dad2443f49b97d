import { ScrollView } from "react-native"
import { FilterChip } from "../../../theme/views/FilterChip"
import {
  THREAD_STATUS_FILTER_LABEL,
  THREAD_STATUS_FILTERS,
  type ThreadStatusFilter
} from "../../../thread-list/status/statusFilter"

export function CaseThreadsFilterHeader({
  onStatusFilterChange,
  statusFilter
}: {
  readonly statusFilter: ThreadStatusFilter
  readonly onStatusFilterChange: (filter: ThreadStatusFilter) => void
}) {
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerClassName="gap-2 px-4 py-2">
      {THREAD_STATUS_FILTERS.map((filter) => (
        <FilterChip
          key={filter}
          label={THREAD_STATUS_FILTER_LABEL[filter]}
          isChosen={filter === statusFilter}
          onPress={() => onStatusFilterChange(filter)}
        />
      ))}
    </ScrollView>
  )
}
