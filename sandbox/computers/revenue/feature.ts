import type { VeskoraRevenueSummary } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { ComputerFeature } from "../computerFeature.ts"
import { localDay } from "../workbench/workbench.ts"

const FEES: Omit<VeskoraRevenueSummary, "asOf"> = {
  currency: "CNY",
  monthPaidCents: 4_860_000,
  pendingCents: 12_800_000,
  overdueCents: 650_000,
  hasAny: true
}

const NO_FEES: typeof FEES = {
  ...FEES,
  monthPaidCents: 0,
  pendingCents: 0,
  overdueCents: 0,
  hasAny: false
}

/** What clients have paid and still owe. */
export const revenue: ComputerFeature = {
  capabilities: { veskoraRevenue: { version: 1 } },
  start: ({ kind }) => {
    const fees = kind.keepsNoFees === true ? NO_FEES : FEES
    return {
      published: { revenue: () => ({ ...fees, asOf: localDay(Date.now()) }) },
      methods: [
        {
          capability: "veskoraRevenue",
          reads: {
            [WS_METHODS.veskoraRevenueSummary]: () =>
              Effect.sync(() => ({ ...fees, asOf: new Date().toISOString() }))
          }
        }
      ]
    }
  }
}
