import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Atom from "effect/reactivity/Atom"
import { useAsOf } from "../case-files/asOf"
import { createCachedQuery, useKnown } from "../connection/cachedQuery"
import { absenceOf, tabEnvironmentsAtom, useTabEnvironments } from "../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { serverEnvironment } from "../connection/environmentServers"
import { REVENUE_KEY, storedRevenue } from "../mailbox/records/syncedRecords"
import { useNow } from "../theme/time/useNow"
import { awayText, withAge } from "../workbench/rules/lastSynced"
import { type RevenueTile, revenueTiles, shownFees } from "./revenueTiles"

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

/** The ids of the computers whose program is too old to tell of fees. */
const tooOldAtom = Atom.make((get): ReadonlySet<string> => {
  const ids = get(tabEnvironmentsAtom).environments.map(({ environmentId }) => environmentId)
  return new Set(
    ids.filter((environmentId) => {
      const config = get(serverEnvironment.configValueAtom(environmentId))
      return config !== null && !supportsRevenueSummary(config.environment.capabilities)
    })
  )
}).pipe(Atom.withLabel("mobile:too-old-for-fees"))

interface Revenue {
  readonly tiles: ReadonlyArray<RevenueTile>
  /** Whether any computer has reported its fees. */
  readonly isKnown: boolean
  /** Names the computer if others keep fees too, and says how old the fees are if the computer gives no newer ones. */
  readonly note: string | null
}

/** The fees of the first computer that has any, kept fresh while the screen is seen. */
export const useRevenueSummary = (isSeen: boolean): Revenue => {
  const { environments } = useTabEnvironments()
  const all = useKnown(
    environments.map(({ environmentId }) => revenueAtom({ environmentId, input: {} })),
    isSeen,
    REVENUE_SUMMARY_REFRESH_INTERVAL_MS
  )
  const isTooOld = useAtomValue(tooOldAtom)
  const fees = shownFees(
    all.map(({ answer }, index) => ({
      answer,
      isTooOld: isTooOld.has(environments[index]?.environmentId ?? "")
    }))
  )
  const [computer, known] = fees === null ? [] : [environments[fees.position], all[fees.position]]
  const isPhoneOffline = useIsPhoneOffline()
  const now = useNow(isSeen)
  const isOld = useAsOf(computer?.environmentId ?? NO_COMPUTER, known) !== null
  if (fees === null || computer === undefined || known === undefined)
    return { tiles: revenueTiles(null, now), isKnown: false, note: null }
  const name = computer.label || "电脑"
  const whose = fees.others > 0 ? `${name} 的账目，另有 ${fees.others} 台电脑也记了账` : null
  const absence = computer.connectionState === "connected" ? "还没有给出新的账目" : absenceOf(computer)
  const age = isOld ? withAge(awayText([{ name, absence }], isPhoneOffline), known.fetchedAt, now) : null
  return {
    tiles: revenueTiles(known.answer, now),
    isKnown: known.answer !== null,
    note: [whose, age].filter(Boolean).join("。") || null
  }
}
