import { useAtomValue } from "@effect/atom-react/Hooks"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import type { CaseListEntry } from "../../docket/caseListEntries"

/** The cases of one computer, the one with the latest activity first. */
export const useCasesOf = (environmentId: string | null): ReadonlyArray<CaseListEntry> =>
  useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)
