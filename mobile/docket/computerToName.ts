import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { caseEntriesAtom } from "./caseEntriesAtom"
import type { DecoratedCaseEntry } from "./decorateCaseEntries"

type Places = Readonly<Record<string, string>>

/** By their ids, the cases of a computer of which there is another of the same name, and what tells each from that one. */
export const sharedCasesAtom = Atom.family((environmentId: string) =>
  Atom.make((get): Places => {
    const places = get(caseEntriesAtom).flatMap((entry) =>
      entry.computerToName !== undefined && entry.environmentId === environmentId
        ? [[entry.projectId, entry.computerToName] as const]
        : []
    )
    return reuseUnchanged(Option.getOrNull(get.self<Places>()), Object.fromEntries(places))
  }).pipe(Atom.withLabel(`mobile:shared-cases:${environmentId}`))
)

interface CaseRef {
  readonly environmentId: string
  readonly projectId: string
}

const placeOf = (entries: ReadonlyArray<DecoratedCaseEntry>, of: CaseRef | null): string | null =>
  entries.find(
    ({ environmentId, projectId }) => environmentId === of?.environmentId && projectId === of.projectId
  )?.computerToName ?? null

/** The name of a case's computer, or of its folder there, where that has to be said. */
export const useComputerToName = (of: CaseRef | null): string | null =>
  useAtomValue(caseEntriesAtom, (entries) => placeOf(entries, of))

/** The same for what is said in passing. */
export const computerToName = (of: CaseRef): string | null =>
  placeOf(appAtomRegistry.get(caseEntriesAtom), of)
