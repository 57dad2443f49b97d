import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect, useEffectEvent, useLayoutEffect } from "react"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { type CaseDetailTab, parseCaseDetailTab } from "../rules/caseTabs"
import { casePlaceAtom, moveInCase } from "./casePlace"

/** Where the address of a page says which tab of its case is open. */
export interface TabInAddress {
  readonly tab: string | null
  readonly write: (tab: CaseDetailTab) => void
}

/**
 * The open tab and the one in the address are the same, so that a reload opens it again. A covered page writes nothing there: if a
 * foldable closes before the page is seen, that would count when it opens the next time.
 */
export const useTabInAddress = (caseRef: ScopedProjectRef, { tab: given, write }: TabInAddress): void => {
  const { environmentId, projectId } = caseRef
  useLayoutEffect(() => {
    if (given !== null) moveInCase({ environmentId, projectId }, { tab: parseCaseDetailTab(given) })
  }, [environmentId, projectId, given])

  const { tab: shown } = useAtomValue(casePlaceAtom(caseRef))
  const tell = useEffectEvent((tab: CaseDetailTab) => {
    // The address may have opened another tab since, and must not be overwritten then.
    const isOpen = appAtomRegistry.get(casePlaceAtom(caseRef)).tab === tab
    if (isOpen && tab !== parseCaseDetailTab(given)) write(tab)
  })
  const isSeen = useIsSeen()
  useEffect(() => {
    if (isSeen) tell(shown)
  }, [isSeen, shown])
}
