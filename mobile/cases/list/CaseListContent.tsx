import type { ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { FilterChip } from "../../theme/views/FilterChip"
import { ListNote } from "../../theme/views/ListNote"
import { LongList } from "../../theme/views/LongList"
import { usePullToRefresh } from "../../theme/views/usePullToRefresh"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import { caseListOffsetAtom, useHandedOverOffset } from "../data/casePlace"
import type { DecoratedCaseEntry } from "../decorateCaseEntries"
import type { CaseFilterTab } from "../rules/caseFilters"
import { CaseListEntryRow } from "./CaseListEntryRow"
import type { CaseListData } from "./useCaseList"
import type { CaseSearch } from "./useCaseSearch"

const TABS: ReadonlyArray<readonly [tab: CaseFilterTab, label: string]> = [
  ["all", "全部"],
  ["week", "近期排期"],
  ["attention", "待处理"]
]

const emptyText = ({ entries, hasComputers }: CaseListData): string => {
  if (entries.length > 0) return "没有符合条件的案件"
  return hasComputers ? "还没有案件" : "连上电脑后，你的在办案件会出现在这里"
}

export interface CaseListContentProps {
  readonly list: CaseListData
  readonly search: CaseSearch
  /** Above the filters, and scrolls with them. */
  readonly header: ReactNode
  readonly paddingTop?: number
  readonly paddingBottom: number
  /** The case that stands beside the list. */
  readonly selectedKey?: string | undefined
  readonly onSelect: (entry: DecoratedCaseEntry) => void
  readonly onScroll?: ((offset: number) => void) | undefined
}

/** The cases of all computers, with what comes next in each. */
export function CaseListContent(props: CaseListContentProps) {
  const { header, list, onScroll, onSelect, search, selectedKey } = props
  const { counts, meta, nextOf, now, shown, subrow } = list
  const refreshControl = usePullToRefresh(list.refresh)
  const { initialOffset, remember } = useHandedOverOffset(caseListOffsetAtom)
  const isAnyoneThere = subrow.online
  return (
    <LongList
      data={shown}
      keyExtractor={caseEntryKey}
      estimatedItemSize={68}
      initialScrollOffset={initialOffset}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      refreshControl={refreshControl}
      onScroll={({ nativeEvent }) => {
        remember(nativeEvent.contentOffset.y)
        onScroll?.(nativeEvent.contentOffset.y)
      }}
      contentContainerStyle={{ paddingTop: props.paddingTop ?? 0, paddingBottom: props.paddingBottom }}
      ListHeaderComponent={
        <View>
          {header}
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            contentContainerClassName="gap-2 px-4 py-2"
          >
            {TABS.map(([tab, label]) => (
              <FilterChip
                key={tab}
                label={label}
                count={counts[tab]}
                isChosen={tab === search.tab}
                onPress={() => search.setTab(tab)}
              />
            ))}
          </ScrollView>
        </View>
      }
      ListEmptyComponent={
        <View>
          <AfterAMoment>
            <ListNote text={emptyText(list)} />
          </AfterAMoment>
        </View>
      }
      renderItem={({ item }) => {
        const key = caseEntryKey(item)
        return (
          <CaseListEntryRow
            entry={item}
            meta={meta.get(key)}
            next={nextOf.get(key) ?? null}
            now={now}
            selected={key === selectedKey}
            dimmed={item.offline && isAnyoneThere}
            onPress={onSelect}
          />
        )
      }}
    />
  )
}
