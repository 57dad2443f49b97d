import { useAtomValue } from "@effect/atom-react/Hooks"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { caseEntriesAtom } from "./caseEntriesAtom"

/** By their ids, the cases of a computer of which another one has a case of the same name. */
export const sharedCasesAtom = Atom.family((environmentId: string) =>
  Atom.make((get): ReadonlyArray<string> => {
    const shared = get(caseEntriesAtom).filter(
      (entry) => entry.isShared === true && entry.environmentId === environmentId
    )
    const before = Option.getOrNull(get.self<ReadonlyArray<string>>())
    return reuseUnchanged(
      before,
      shared.map(({ projectId }) => projectId)
    )
  }).pipe(Atom.withLabel(`mobile:shared-cases:${environmentId}`))
)

interface CaseRef {
  readonly environmentId: string
  readonly projectId: string
}

/** The name of a case's computer, where that has to be said. */
export const useComputerToName = (of: CaseRef | null): string | null =>
  useAtomValue(caseEntriesAtom, (entries) => {
    const entry = entries.find(
      ({ environmentId, projectId }) => environmentId === of?.environmentId && projectId === of.projectId
    )
    return entry?.isShared ? entry.environmentLabel : null
  })
