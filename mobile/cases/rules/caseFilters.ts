import { textFinder } from "@quarnix/shared/textFinder"
import { type CaseListEntry, caseEntryKey } from "../../docket/caseListEntries"

// Which of the cases a list shows.

export type CaseFilterTab = "all" | "week" | "attention"

/** The keys of the cases with a date soon, and of those that wait for the lawyer. */
interface CaseFilterKeys {
  readonly scheduledKeys: ReadonlySet<string>
  readonly attentionKeys: ReadonlySet<string>
}

const isUnder = (tab: CaseFilterTab, key: string, keys: CaseFilterKeys): boolean =>
  tab === "all" || keys[tab === "week" ? "scheduledKeys" : "attentionKeys"].has(key)

type Case = Pick<CaseListEntry, "environmentId" | "projectId">

/** Finds cases by a few letters. `texts` holds the text in which each case is looked for. */
export const caseFinder = (query: string, texts: ReadonlyMap<string, string>): ((of: Case) => boolean) => {
  const finds = textFinder(query)
  return (of) => finds(texts.get(caseEntryKey(of)) ?? "")
}

export const filterCaseEntries = <Entry extends Case>({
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
}): ReadonlyArray<Entry> => {
  const isMeant = caseFinder(query, searchableTextByCase)
  return entries.filter((entry) => isUnder(tab, caseEntryKey(entry), keys) && isMeant(entry))
}

/** How many cases each filter has, whatever is searched for. */
export const computeCaseFilterCounts = ({
  entries,
  ...keys
}: CaseFilterKeys & {
  readonly entries: ReadonlyArray<Case>
}): Readonly<Record<CaseFilterTab, number>> => {
  const count = (tab: CaseFilterTab) =>
    entries.reduce((sum, entry) => sum + Number(isUnder(tab, caseEntryKey(entry), keys)), 0)
  return { all: entries.length, week: count("week"), attention: count("attention") }
}
