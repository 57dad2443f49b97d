import type { ReactNode } from "react"
import { KeptPapersLink } from "../../case-files/papers/KeptPapersLink"
import { AddFirstComputer } from "../../connection/computers/AddFirstComputer"
import { caseEntryKey } from "../../docket/caseListEntries"
import type { DecoratedCaseEntry } from "../../docket/decorateCaseEntries"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { Waiting } from "../../theme/views/EmptyState"
import { FilterRow } from "../../theme/views/FilterRow"
import { ListNote } from "../../theme/views/ListNote"
import { caseListOffsetAtom } from "../data/casePlace"
import type { CaseFilterTab } from "../rules/caseFilters"
import { ScrollingPage } from "../ScrollingPage"
import { CaseListEntryRow } from "./CaseListEntryRow"
import type { CaseListData } from "./useCaseList"
import type { CaseSearch } from "./useCaseSearch"

const TABS: ReadonlyArray<readonly [tab: CaseFilterTab, label: string]> = [
  ["all", "全部"],
  ["week", "近期排期"],
  ["attention", "待处理"]
]

const emptyText = (
  { entries, isListed, nothingFound, whyNotAllDates }: CaseListData,
  tab: CaseFilterTab
): string => {
  if (entries.length > 0 && nothingFound !== null) return (tab === "all" ? "" : "这个筛选下") + nothingFound
  if (entries.length > 0) return (tab === "all" ? null : whyNotAllDates) ?? "没有符合条件的案件"
  return isListed ? "还没有案件" : "连上电脑后，你的在办案件会出现在这里"
}

export interface CaseListContentProps {
  readonly list: CaseListData
  readonly search: CaseSearch
  /** Stands above the filters, and scrolls with them. */
  readonly header: ReactNode
  readonly paddingTop?: number
  readonly paddingBottom: number
  /** The key of the case that stands beside the list. */
  readonly selectedKey?: string | undefined
  readonly onSelect: (entry: DecoratedCaseEntry) => void
  readonly onScroll?: ((offset: number) => void) | undefined
}

/** The cases of all computers, with what comes next in each. */
export function CaseListContent(props: CaseListContentProps) {
  const { header, list, onScroll, onSelect, paddingBottom, paddingTop = 0, search, selectedKey } = props
  const { counts, meta, nextOf, now, refresh, shown, subrow } = list
  const isAnyoneThere = subrow.online
  // A count of 0 may only mean that a computer has not sent its dates yet.
  const isCounted = (tab: CaseFilterTab) =>
    list.isListed && (tab === "all" || counts[tab] > 0 || list.whyNotAllDates === null)
  return (
    <ScrollingPage
      frame={{ offset: caseListOffsetAtom, header, paddingTop, paddingBottom, refresh, onScroll }}
      top={
        <FilterRow
          filters={TABS.map(([tab, label]) => (isCounted(tab) ? [tab, label, counts[tab]] : [tab, label]))}
          chosen={search.tab}
          onChoose={search.setTab}
        />
      }
      rows={shown}
      keyOf={caseEntryKey}
      renderRow={(entry) => {
        const key = caseEntryKey(entry)
        return (
          <CaseListEntryRow
            entry={entry}
            meta={meta.get(key)}
            next={nextOf.get(key) ?? null}
            now={now}
            selected={key === selectedKey}
            dimmed={entry.offline && isAnyoneThere}
            onPress={onSelect}
          />
        )
      }}
      nothing={
        list.isConnecting ||
        (isAnyoneThere && list.isBeingListed) ||
        (search.tab !== "all" && list.isLoadingDates) ? (
          <Waiting />
        ) : (
          <AfterAMoment>
            <ListNote text={emptyText(list, search.tab)} />
            <AddFirstComputer />
            {list.entries.length === 0 && <KeptPapersLink />}
          </AfterAMoment>
        )
      }
    />
  )
}
