import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { useAtomSet } from "@effect/atom-react/Hooks"
import * as Atom from "effect/reactivity/Atom"
import { useState } from "react"
import { caseEntryKey } from "../../thread-list/caseListEntries"
import type { ThreadStatusFilter } from "../../thread-list/status/statusFilter"
import type { CaseDetailTab } from "../rules/caseTabs"

interface CaseRef {
  readonly environmentId: string
  readonly projectId: string
}

/** What the lawyer looks at in a case. */
interface CasePlace {
  readonly tab: CaseDetailTab
  readonly statusFilter: ThreadStatusFilter
}

const BEGINNING: CasePlace = { tab: "overview", statusFilter: "all" }

/**
 * A foldable that opens or closes shows the case on another screen a moment later, which goes on where the first one
 * was. Whoever comes back later than that begins anew.
 */
const HANDED_OVER_WITHIN = "2 seconds"

const places = Atom.family((key: string) =>
  Atom.make(BEGINNING).pipe(Atom.setIdleTTL(HANDED_OVER_WITHIN), Atom.withLabel(`mobile:case-place:${key}`))
)

const offsets = Atom.family((key: string) =>
  Atom.make(0).pipe(Atom.setIdleTTL(HANDED_OVER_WITHIN), Atom.withLabel(`mobile:case-offset:${key}`))
)

export const casePlaceAtom = (ref: CaseRef) => places(caseEntryKey(ref))

/** How far its page has been moved. */
export const caseOffsetAtom = (ref: CaseRef) => offsets(caseEntryKey(ref))

/** How far the list of all cases has been moved. */
export const caseListOffsetAtom = offsets("list")

export type HandedOverOffset = ReturnType<typeof offsets>

/** A list begins where the one before it was, and tells the next one. */
export const useHandedOverOffset = (offsetAtom: HandedOverOffset) => {
  const remember = useAtomSet(offsetAtom)
  const [initialOffset] = useState(() => appAtomRegistry.get(offsetAtom))
  return { initialOffset, remember }
}

export const moveInCase = (ref: CaseRef, place: Partial<CasePlace>): void => {
  appAtomRegistry.update(casePlaceAtom(ref), (now) => ({ ...now, ...place }))
  if (place.tab !== undefined) appAtomRegistry.set(caseOffsetAtom(ref), 0)
}

/** For whoever chooses it in a list. */
export const beginInCase = (ref: CaseRef): void => moveInCase(ref, BEGINNING)
