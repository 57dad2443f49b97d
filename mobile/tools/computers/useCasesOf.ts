import { useAtomValue } from "@effect/atom-react/Hooks"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import type { CaseListEntry } from "../../docket/caseListEntries"

/** The cases of one computer, the one with the latest activity first. */
export const useCasesOf = (environmentId: string | null): ReadonlyArray<CaseListEntry> =>
  useAtomValue(caseEntriesAtom).filter((entry) => entry.environmentId === environmentId)

/**
 * A case's name as the list of cases has it, which tells it from others with the same name. The papers of one client must not
 * end up with another.
 */
export const useCaseName = (environmentId: string | null, projectId: string | null): string | null =>
  useCasesOf(environmentId).find((entry) => entry.projectId === projectId)?.title ?? null
