import { ScrollView } from "react-native"
import { FilterChip } from "./FilterChip"

interface FilterRowProps<Filter extends string> {
  readonly filters: ReadonlyArray<readonly [filter: Filter, label: string, count?: number]>
  readonly chosen: Filter
  readonly onChoose: (filter: Filter) => void
}

/** The filters of a list side by side, one of which is chosen. The row scrolls where it has no room for all. */
export function FilterRow<Filter extends string>({ chosen, filters, onChoose }: FilterRowProps<Filter>) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      contentContainerClassName="gap-2 px-4 py-2"
    >
      {filters.map(([filter, label, count]) => (
        <FilterChip
          key={filter}
          label={label}
          count={count}
          isChosen={filter === chosen}
          onPress={() => onChoose(filter)}
        />
      ))}
    </ScrollView>
  )
}
