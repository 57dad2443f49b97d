import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { useAsOf } from "../case-files/asOf"
import { createCachedQuery, useKnown } from "../connection/cachedQuery"
import { absenceOf, useTabEnvironments } from "../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { REVENUE_KEY, storedRevenue } from "../mailbox/records/syncedRecords"
import { useNow } from "../theme/time/useNow"
import { awayText } from "../workbench/rules/lastSynced"
import { type RevenueTile, revenueTiles } from "./revenueTiles"

const NO_COMPUTER = EnvironmentId.make("none")

const REVENUE_SUMMARY_REFRESH_INTERVAL_MS = 60_000

const supportsRevenueSummary = ({ veskoraRevenue }: ExecutionEnvironmentCapabilities): boolean =>
  (veskoraRevenue?.version ?? 0) >= 1

export const revenueAtom = createCachedQuery({
  method: WS_METHODS.veskoraRevenueSummary,
  stored: storedRevenue,
  isOffered: supportsRevenueSummary,
  cacheKey: () => REVENUE_KEY
})

interface Revenue {
  readonly tiles: ReadonlyArray<RevenueTile>
  /** Whether any computer has said something. */
  readonly isKnown: boolean
  /** How old that is, and why. Null for what its computer says now. */
  readonly age: string | null
}

/** The fees from the first computer that has any, kept fresh while the screen is seen. */
export const useRevenueSummary = (isSeen: boolean): Revenue => {
  const { environments } = useTabEnvironments()
  const all = useKnown(
    environments.map(({ environmentId }) => revenueAtom({ environmentId, input: {} })),
    isSeen,
    REVENUE_SUMMARY_REFRESH_INTERVAL_MS
  )
  const position = all.findIndex(({ answer }) => answer !== null)
  const [computer, known] = [environments[position], all[position]]
  const isPhoneOffline = useIsPhoneOffline()
  const now = useNow(isSeen)
  const isOld = useAsOf(computer?.environmentId ?? NO_COMPUTER, known) !== null
  if (computer === undefined || known === undefined)
    return { tiles: revenueTiles(null, now), isKnown: false, age: null }
  const absence = computer.connectionState === "connected" ? "没有给出新的账目" : absenceOf(computer)
  const age = isOld
    ? awayText([{ name: computer.label || "电脑", absence }], isPhoneOffline, known.fetchedAt, now)
    : null
  return { tiles: revenueTiles(known.answer, now), isKnown: known.answer !== null, age }
}
