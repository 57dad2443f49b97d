import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { caseEntryKey } from "../../docket/caseListEntries"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import { handedOver } from "../../theme/navigation/handedOver"
import type { ThreadStatusFilter } from "../../thread-list/status/statusFilter"
import type { MaterialFilter } from "../rules/caseMaterials"
import type { CaseDetailTab } from "../rules/caseTabs"

/** What the lawyer looks at in a case. */
interface CasePlace {
  readonly tab: CaseDetailTab
  readonly statusFilter: ThreadStatusFilter
}

const BEGINNING: CasePlace = { tab: "overview", statusFilter: "all" }

/** Which of the case's papers are listed. */
interface MaterialSearch {
  readonly query: string
  readonly filter: MaterialFilter
}

const ALL_MATERIALS: MaterialSearch = { query: "", filter: "all" }

const places = handedOver("case-place", BEGINNING)
const searches = handedOver("case-search", ALL_MATERIALS)
const offsets = handedOver("case-offset", 0)

export const casePlaceAtom = (ref: CaseRef) => places(caseEntryKey(ref))

export const materialSearchAtom = (ref: CaseRef) => searches(caseEntryKey(ref))

/** How far the page of a case is scrolled. */
export const caseOffsetAtom = (ref: CaseRef) => offsets(caseEntryKey(ref))

/** How far the list of all cases is scrolled. */
export const caseListOffsetAtom = offsets("list")

export const moveInCase = (ref: CaseRef, place: Partial<CasePlace>): void => {
  const { tab } = appAtomRegistry.get(casePlaceAtom(ref))
  appAtomRegistry.update(casePlaceAtom(ref), (now) => ({ ...now, ...place }))
  if (place.tab !== undefined && place.tab !== tab)
    appAtomRegistry.set(materialSearchAtom(ref), ALL_MATERIALS)
  if (place.tab !== undefined) appAtomRegistry.set(caseOffsetAtom(ref), 0)
}

/** A case that is chosen in a list opens at its beginning, and not where it was left. */
export const beginInCase = (ref: CaseRef): void => moveInCase(ref, BEGINNING)
