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

/** Whether a few letters mean this case. `texts` has what each is found by, in small letters. */
export const isSearchedFor = (
  of: Pick<CaseListEntry, "environmentId" | "projectId">,
  query: string,
  texts: ReadonlyMap<string, string>
): boolean => {
  const wanted = query.trim().toLowerCase()
  return wanted === "" || texts.get(caseEntryKey(of))?.includes(wanted) === true
}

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
  readonly searchableTextByCase: ReadonlyMap<string, string>
}): ReadonlyArray<Entry> =>
  entries.filter(
    (entry) => isUnder(tab, caseEntryKey(entry), keys) && isSearchedFor(entry, query, searchableTextByCase)
  )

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
