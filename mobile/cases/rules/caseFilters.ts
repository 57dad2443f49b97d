import { type CaseListEntry, caseEntryKey } from "../../thread-list/caseListEntries"

// Which of the cases a list shows.

export type CaseFilterTab = "all" | "week" | "attention"

/** By their keys, the cases in which something stands in the calendar soon, and those that wait for the lawyer. */
interface CaseFilterKeys {
  readonly scheduledKeys: ReadonlySet<string>
  readonly attentionKeys: ReadonlySet<string>
}

const isUnder = (tab: CaseFilterTab, key: string, keys: CaseFilterKeys): boolean =>
  tab === "all" || keys[tab === "week" ? "scheduledKeys" : "attentionKeys"].has(key)

export const filterCaseEntries = <Entry extends Pick<CaseListEntry, "environmentId" | "projectId">>({
  entries,
  query,
  searchableTextByCase,
  tab,
  ...keys
}: CaseFilterKeys & {
  readonly entries: ReadonlyArray<Entry>
  readonly query: string
  readonly tab: CaseFilterTab
  /** What each is found by, in small letters. */
  readonly searchableTextByCase: ReadonlyMap<string, string>
}): ReadonlyArray<Entry> => {
  const wanted = query.trim().toLowerCase()
  return entries.filter((entry) => {
    const key = caseEntryKey(entry)
    return (
      isUnder(tab, key, keys) && (wanted === "" || searchableTextByCase.get(key)?.includes(wanted) === true)
    )
  })
}

/** Whatever is searched for. */
export const computeCaseFilterCounts = ({
  entries,
  ...keys
}: CaseFilterKeys & {
  readonly entries: ReadonlyArray<Pick<CaseListEntry, "environmentId" | "projectId">>
}): Readonly<Record<CaseFilterTab, number>> => {
  const count = (tab: CaseFilterTab) =>
    entries.reduce((sum, entry) => sum + Number(isUnder(tab, caseEntryKey(entry), keys)), 0)
  return { all: entries.length, week: count("week"), attention: count("attention") }
}
