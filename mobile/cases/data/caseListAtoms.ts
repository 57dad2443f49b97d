import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { environmentShellSummaryAtom } from "../../connection/environmentShells"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { caseEntryKey } from "../../docket/caseListEntries"
import { resolveConversationStatus } from "../../docket/conversationStatus"
import { matchesStatusFilter } from "../../thread-list/status/statusFilter"
import { whyNotAllDatesAtom, workbenchItemsAtom } from "../../workbench/data/workbenchAtom"
import { computeCaseFilterCounts } from "../rules/caseFilters"
import { itemsByCase, nextEventForCase, scheduledCases } from "../rules/caseSchedule"
import { knownPartiesAtom } from "./knownParties"

// What the list of cases says on a day, by the keys of the cases. Kept apart from the search, because computing it anew
// for a thousand cases would slow down every keystroke.

const itemsAtom = Atom.family((today: string) =>
  Atom.make((get) => itemsByCase(get(workbenchItemsAtom(today))))
)

/** The next date of each case. */
export const nextEventsAtom = Atom.family((today: string) =>
  Atom.make((get) => {
    const items = [...get(itemsAtom(today))]
    return new Map(items.map(([key, ofCase]) => [key, nextEventForCase(ofCase, today)]))
  }).pipe(Atom.withLabel(`mobile:case-next-events:${today}`))
)

const waitingAtom = Atom.make((get): ReadonlyArray<string> => {
  const waiting = get(environmentThreadShells.threadShellsAtom).filter(
    (thread) =>
      thread.archivedAt === null && matchesStatusFilter(resolveConversationStatus(thread), "attention")
  )
  return reuseUnchanged(Option.getOrNull(get.self<ReadonlyArray<string>>()), waiting.map(caseEntryKey))
})

/** Which cases stand under which filter, and how many. */
export const caseFiltersAtom = Atom.family((today: string) =>
  Atom.make((get) => {
    const { scheduledKeys, urgentKeys } = scheduledCases(get(itemsAtom(today)), today)
    const keys = { scheduledKeys, attentionKeys: new Set([...urgentKeys, ...get(waitingAtom)]) }
    return { keys, counts: computeCaseFilterCounts({ entries: get(caseEntriesAtom), ...keys }) }
  }).pipe(Atom.withLabel(`mobile:case-filters:${today}`))
)

/** The text in which a search looks for each case: title, computer, parties and what is to be done. */
export const searchableTextsAtom = Atom.family((today: string) =>
  Atom.make((get): ReadonlyMap<string, string> => {
    const items = get(itemsAtom(today))
    const parties = AsyncResult.getOrElse(get(knownPartiesAtom), () => new Map<string, string>())
    return new Map(
      get(caseEntriesAtom).map((entry) => {
        const key = caseEntryKey(entry)
        const titles = (items.get(key) ?? []).map(({ title }) => title)
        const texts = [entry.title, entry.environmentLabel, parties.get(key), ...titles]
        return [key, texts.join(" ")]
      })
    )
  }).pipe(Atom.withLabel(`mobile:case-searchable-texts:${today}`))
)

/** What stands where a search finds no case. The phone knows the parties of those that were opened or published. */
export const nothingFoundAtom = Atom.make((get): string => {
  const parties = AsyncResult.getOrElse(get(knownPartiesAtom), () => new Map<string, string>())
  const isAllTold = get(environmentShellSummaryAtom).isWhole && get(whyNotAllDatesAtom) === null
  const gaps = [
    isAllTold ? "" : "还有电脑的案件或排期没有同步到手机。",
    get(caseEntriesAtom).every((entry) => parties.has(caseEntryKey(entry)))
      ? ""
      : "没打开过的案件，只能按案名和排期找。"
  ].join("")
  return gaps === "" ? "没有找到" : `没有找到。${gaps}`
}).pipe(Atom.withLabel("mobile:no-case-found"))
