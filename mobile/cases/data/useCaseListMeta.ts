import { useAtomValue } from "@effect/atom-react/Hooks"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { useKnown } from "../../connection/cachedQuery"
import { tabEnvironmentsAtom } from "../../connection/computers/tabEnvironments"
import { caseListAtom } from "../../docket/caseListAtom"
import { caseEntryKey } from "../../docket/caseListEntries"

const computersAtom = Atom.make((get) => {
  const ids = get(tabEnvironmentsAtom).environments.map(({ environmentId }) => environmentId)
  return reuseUnchanged(Option.getOrNull(get.self<ReadonlyArray<EnvironmentId>>()), ids)
})

const registerOf = (environmentId: EnvironmentId) => caseListAtom({ environmentId, input: {} })

/** The cases of a computer's register. The rest of its answer is left out, because it changes whenever the computer is asked. */
const casesOf = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => get(registerOf(environmentId)).answer?.cases ?? null)
)

const registersAtom = Atom.make(
  (get): ReadonlyMap<string, VeskoraCaseListEntry> =>
    new Map(
      get(computersAtom).flatMap((environmentId) =>
        (get(casesOf(environmentId)) ?? []).map(
          (entry) => [caseEntryKey({ environmentId, projectId: entry.projectId }), entry] as const
        )
      )
    )
).pipe(Atom.withLabel("mobile:case-registers"))

/** What the computers have registered of their cases, by case key. Of a computer that is away, the last known. */
export const useCaseListMeta = (active: boolean): ReadonlyMap<string, VeskoraCaseListEntry> => {
  useKnown(useAtomValue(computersAtom).map(registerOf), active)
  return useAtomValue(registersAtom)
}
