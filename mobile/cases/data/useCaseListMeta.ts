import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { useKnown } from "../../connection/cachedQuery"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import { caseListAtom } from "../caseListAtom"

/** By the keys of the cases, what their computers have registered of them; of those that are away, what was known last. */
export const useCaseListMeta = (active: boolean): ReadonlyMap<string, VeskoraCaseListEntry> => {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const computers = environments.filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
  const known = useKnown(
    computers.map(({ environmentId }) => caseListAtom({ environmentId, input: {} })),
    active
  )
  return new Map(
    computers.flatMap(({ environmentId }, position) =>
      (known[position]?.answer?.cases ?? []).map(
        (entry) => [caseEntryKey({ environmentId, projectId: entry.projectId }), entry] as const
      )
    )
  )
}
