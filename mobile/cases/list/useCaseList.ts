import { useAtomValue } from "@effect/atom-react/Hooks"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { environmentShellSummaryAtom } from "../../connection/environmentShells"
import { sharedAgeAtom } from "../../connection/sharedAge"
import { useCell } from "../../connection/useCell"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { localDateKey } from "../../theme/time/calendarDate"
import { useNow } from "../../theme/time/useNow"
import { useWorkbenchData } from "../../workbench/data/useWorkbenchData"
import { whyNotAllDatesAtom } from "../../workbench/data/workbenchAtom"
import { caseFiltersAtom, nextEventsAtom, nothingFoundAtom } from "../data/caseListAtoms"
import { useCaseListMeta } from "../data/useCaseListMeta"
import { useSearchableTexts } from "../data/useSearchableTexts"
import { filterCaseEntries } from "../rules/caseFilters"
import { buildCasesSubrow } from "../rules/casesSubrow"
import type { CaseSearch } from "./useCaseSearch"

/** All that the list of cases shows, from what the phone holds. */
export const useCaseList = ({ query, tab }: Pick<CaseSearch, "query" | "tab">, isSeen: boolean) => {
  const computers = useTabEnvironments()
  const entries = useWhileSeen(caseEntriesAtom)
  const { isConnecting, isLoading, refresh } = useWorkbenchData(isSeen)
  const meta = useCaseListMeta(isSeen)
  const { hasSynchronizingShell, isWhole: isListed } = useAtomValue(environmentShellSummaryAtom)
  const age = useAtomValue(sharedAgeAtom)
  const now = useNow(isSeen)
  const today = localDateKey(new Date(now))
  const { counts, keys } = useAtomValue(caseFiltersAtom(today))
  const nextOf = useAtomValue(nextEventsAtom(today))
  const searchableTextByCase = useSearchableTexts(query, today)
  return {
    entries,
    shown: filterCaseEntries({ entries, query, tab, searchableTextByCase, ...keys }),
    /** What to say if the search finds no case. Null while nothing is searched. */
    nothingFound: useCell(query.trim() === "" ? null : nothingFoundAtom),
    counts,
    nextOf,
    meta,
    now,
    subrow: buildCasesSubrow({
      ...computers,
      caseCount: entries.length,
      isListed,
      lastSyncedAt: age.at,
      older: age.older,
      now
    }),
    isConnecting,
    /** True while a computer is sending its dates for the first time. */
    isLoadingDates: isLoading,
    /** Why there may be cases with dates that the phone knows nothing of. */
    whyNotAllDates: useAtomValue(whyNotAllDatesAtom),
    /** True once each computer has listed its cases, now or earlier. */
    isListed,
    /** True while a computer is about to list its cases for the first time. */
    isBeingListed: !isListed && hasSynchronizingShell,
    refresh
  }
}

export type CaseListData = ReturnType<typeof useCaseList>
