import type { VeskoraRevenueSummary } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { ComputerFeature } from "../computerFeature.ts"

const summary = (): VeskoraRevenueSummary => ({
  asOf: new Date().toISOString(),
  currency: "CNY",
  monthPaidCents: 4_860_000,
  pendingCents: 12_800_000,
  overdueCents: 650_000,
  hasAny: true
})

/** What clients have paid and still owe. */
export const revenue: ComputerFeature = {
  capabilities: { veskoraRevenue: { version: 1 } },
  start: () => ({
    methods: [
      {
        capability: "veskoraRevenue",
        reads: { [WS_METHODS.veskoraRevenueSummary]: () => Effect.sync(summary) }
      }
    ]
  })
}
