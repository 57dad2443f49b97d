import { useAtomValue } from "@effect/atom-react/Hooks"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { caseEntriesAtom } from "../../cases/data/caseEntriesAtom"
import type { CaseListEntry } from "../../thread-list/caseListEntries"
import { useCasesOf } from "./useCasesOf"

/**
 * The case that is proposed on a computer: the one with the latest activity when the lawyer came. Agents at work keep
 * changing which one that is, and the papers of one client would end up with another.
 */
export const proposedCaseIdAtom = Atom.family((environmentId: string) =>
  Atom.make((get): string | null => {
    const latest = get(caseEntriesAtom).find((entry) => entry.environmentId === environmentId)
    return Option.getOrNull(get.self<string | null>()) ?? latest?.projectId ?? null
  }).pipe(Atom.setIdleTTL(0), Atom.withLabel(`mobile:proposed-case:${environmentId}`))
)

/** The case that keeps what a computer is given or makes. A chosen one that this computer does not have gives way to none. */
export const useCaseToStoreIn = (
  environmentId: string | null,
  chosenId: string | null
): CaseListEntry | null => {
  const proposedId = useAtomValue(proposedCaseIdAtom(environmentId ?? ""))
  const wantedId = chosenId ?? proposedId
  return useCasesOf(environmentId).find(({ projectId }) => projectId === wantedId) ?? null
}
