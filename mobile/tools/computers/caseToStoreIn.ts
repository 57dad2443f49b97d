import { scopeProject, scopeThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { environmentShell } from "../../connection/environmentShells"
import { useCell } from "../../connection/useCell"
import { buildCaseListEntries, type CaseListEntry } from "../../docket/caseListEntries"
import { type CaseRef, sameCaseRef } from "../../frame/navigation/selectedCase"
import { useCasesOf } from "./useCasesOf"

/**
 * The case that is proposed for a tool's files: the one with the latest activity on that computer when the lawyer came. It
 * then stays, as agents at work keep changing which one is the latest, and the papers of one client would end up with another.
 */
export const proposedCaseIdAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): string | null => {
    const proposed = Option.getOrNull(get.self<string | null>())
    if (proposed !== null) return proposed
    const { snapshot, status } = get(environmentShell.stateValueAtom(environmentId))
    if (snapshot === null || status !== "live") return null
    const [latest] = buildCaseListEntries({
      projects: snapshot.projects.map((project) => scopeProject(environmentId, project)),
      threads: snapshot.threads.map((thread) => scopeThreadShell(environmentId, thread))
    })
    return latest?.projectId ?? null
  }).pipe(Atom.setIdleTTL(0), Atom.withLabel(`mobile:proposed-case:${environmentId}`))
)

/**
 * The case in which a computer keeps what it is given or makes. Null if the chosen case is on another computer, even if this one
 * has a copy of it.
 */
export const useCaseToStoreIn = (
  environmentId: string | null,
  chosen: CaseRef | null
): CaseListEntry | null => {
  const proposedId = useCell(
    environmentId === null ? null : proposedCaseIdAtom(EnvironmentId.make(environmentId))
  )
  const isWanted = (entry: CaseListEntry) =>
    chosen === null ? entry.projectId === proposedId : sameCaseRef(entry, chosen)
  return useCasesOf(environmentId).find(isWanted) ?? null
}
