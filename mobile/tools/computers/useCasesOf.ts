import { useAtomValue } from "@effect/atom-react/Hooks"
import { caseEntriesAtom } from "../../cases/data/caseEntriesAtom"
import type { CaseListEntry } from "../../thread-list/caseListEntries"

/** The cases of one computer, the one with the latest activity first. */
export const useCasesOf = (environmentId: string | null): ReadonlyArray<CaseListEntry> =>
  useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)
