import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { VeskoraRevenueSummary } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { createCachedQuery, useKnown } from "../connection/cachedQuery"
import { useTabEnvironments } from "../connection/computers/tabEnvironments"
import { REVENUE_KEY, storedRevenue } from "../mailbox/records/syncedRecords"

const REVENUE_SUMMARY_REFRESH_INTERVAL_MS = 60_000

const supportsRevenueSummary = ({ veskoraRevenue }: ExecutionEnvironmentCapabilities): boolean =>
  (veskoraRevenue?.version ?? 0) >= 1

export const revenueAtom = createCachedQuery({
  method: WS_METHODS.veskoraRevenueSummary,
  stored: storedRevenue,
  isOffered: supportsRevenueSummary,
  cacheKey: () => REVENUE_KEY
})

/** The fees from the first computer that has any, kept fresh while the screen is seen. */
export const useRevenueSummary = (isSeen: boolean): VeskoraRevenueSummary | null => {
  const { environments, hiddenEnvironmentIds } = useTabEnvironments()
  const known = useKnown(
    environments.flatMap(({ environmentId }) =>
      hiddenEnvironmentIds.has(environmentId) ? [] : [revenueAtom({ environmentId, input: {} })]
    ),
    isSeen,
    REVENUE_SUMMARY_REFRESH_INTERVAL_MS
  )
  return known.find(({ answer }) => answer !== null)?.answer ?? null
}
