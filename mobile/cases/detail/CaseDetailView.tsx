import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useEffect } from "react"
import { bringIntoView } from "../../frame/navigation/selectedCase"
import { usePageTitle } from "../../theme/navigation/usePageTitle"
import { useCase, useCaseTitle } from "../data/useCase"
import { useCaseComputer, useCaseOverview } from "../data/useCaseDetail"
import { type TabInAddress, useTabInAddress } from "../data/useTabInAddress"
import { CaseDetailPage } from "./CaseDetailPage"
import { PlainCasePage } from "./plain/PlainCasePage"

/** One case: with all that its computer makes of it, or with what the phone can put together itself. */
export function CaseDetailView({
  caseRef,
  embedded = false,
  inAddress,
  isSeen
}: {
  readonly caseRef: ScopedProjectRef
  readonly isSeen: boolean
  readonly embedded?: boolean
  readonly inAddress: TabInAddress
}) {
  const of = useCase(caseRef)
  const { environmentId, projectId } = caseRef
  useEffect(
    () => (isSeen ? bringIntoView({ environmentId, projectId }) : undefined),
    [environmentId, isSeen, projectId]
  )
  useTabInAddress(caseRef, inAddress)
  usePageTitle(useCaseTitle(caseRef))
  const { hasOverviews, reachability } = useCaseComputer(environmentId)
  const overview = useCaseOverview(caseRef, isSeen)
  const layout = { of, reachability, isSeen, embedded }
  return hasOverviews === false && overview.data === null ? (
    <PlainCasePage {...layout} />
  ) : (
    <CaseDetailPage {...layout} overview={overview} />
  )
}
