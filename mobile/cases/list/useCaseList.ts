import { useAtomValue } from "@effect/atom-react/Hooks"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { latestContactAtom } from "../../connection/lastContact"
import { useCell } from "../../connection/useCell"
import { useWhileFocused } from "../../theme/navigation/useWhileFocused"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { useNow } from "../../theme/useNow"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import { resolveConversationStatus } from "../../thread-list/status/conversationStatus"
import { matchesStatusFilter } from "../../thread-list/status/statusFilter"
import { useWorkbenchData } from "../../workbench/data/useWorkbenchData"
import { collectWorkbenchItems } from "../../workbench/rules/workbenchItems"
import { caseEntriesAtom } from "../data/caseEntriesAtom"
import { knownPartiesAtom } from "../data/knownParties"
import { useCaseListMeta } from "../data/useCaseListMeta"
import { computeCaseFilterCounts, filterCaseEntries } from "../rules/caseFilters"
import { itemsByCase, nextEventForCase, scheduledCases } from "../rules/caseSchedule"
import { buildCasesSubrow, latestSyncTimestamp } from "../rules/casesSubrow"
import type { CaseSearch } from "./useCaseSearch"

const NOBODY: ReadonlyMap<string, string> = new Map()

/** Who is in the cases; read only while somebody searches. */
const useKnownParties = (isSearching: boolean): ReadonlyMap<string, string> => {
  const known = useCell(isSearching ? knownPartiesAtom : null)
  return known === null ? NOBODY : AsyncResult.getOrElse(known, () => NOBODY)
}

/** All that the list of cases shows, from what the phone holds. */
export const useCaseList = ({ query, tab }: Pick<CaseSearch, "query" | "tab">, isLookedAt: boolean) => {
  const computers = useTabEnvironments()
  const entries = useWhileFocused(useAtomValue(caseEntriesAtom))
  const threads = useWhileFocused(useThreadShells())
  const { refresh, sources } = useWorkbenchData(isLookedAt)
  const meta = useCaseListMeta(isLookedAt)
  const parties = useKnownParties(query.trim() !== "")
  const lastContact = useAtomValue(latestContactAtom)
  const now = useNow(isLookedAt)
  const today = localDateKey(new Date(now))

  const itemsOf = itemsByCase(collectWorkbenchItems(sources, today))
  const { scheduledKeys, urgentKeys } = scheduledCases(itemsOf, today)
  const waiting = threads.filter(
    (thread) =>
      thread.archivedAt === null && matchesStatusFilter(resolveConversationStatus(thread), "attention")
  )
  const keys = { scheduledKeys, attentionKeys: new Set([...urgentKeys, ...waiting.map(caseEntryKey)]) }
  const nextOf = new Map([...itemsOf].map(([key, items]) => [key, nextEventForCase(items, today)]))
  const searchableTextByCase = new Map(
    entries.map((entry) => {
      const key = caseEntryKey(entry)
      const titles = (itemsOf.get(key) ?? []).map(({ title }) => title)
      return [key, [entry.environmentLabel, parties.get(key), ...titles].join(" ")]
    })
  )
  return {
    entries,
    shown: filterCaseEntries({ entries, query, tab, searchableTextByCase, ...keys }),
    counts: computeCaseFilterCounts({ entries, ...keys }),
    nextOf,
    meta,
    now,
    subrow: buildCasesSubrow({
      ...computers,
      caseCount: entries.length,
      lastSyncedAt: latestSyncTimestamp([lastContact, ...sources.map(({ fetchedAt }) => fetchedAt)]),
      now
    }),
    hasComputers: computers.environments.length > computers.hiddenEnvironmentIds.size,
    refresh
  }
}

export type CaseListData = ReturnType<typeof useCaseList>
