import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import { compareText } from "@quarnix/shared/compareText"
import * as Atom from "effect/reactivity/Atom"
import { type MethodInput, request } from "../../rpc/environmentRpc.ts"
import {
  type ConnectionRuntime,
  createEnvironmentQueryAtomFamily,
  createEnvironmentRpcQueryAtomFamily,
  createEnvironmentRpcSubscriptionAtomFamily
} from "../environmentCells.ts"

/** A text that changes only when the user's prices for models do. The usage summary is then asked for again. */
export const usagePriceSignature = (settings: Pick<ServerSettings, "usagePriceOverrides"> | null): string =>
  JSON.stringify(
    Object.entries(settings?.usagePriceOverrides ?? {})
      .toSorted(([a], [b]) => compareText(a, b))
      .map(([model, price]) => [
        model,
        price.inputCostPerMillionTokens,
        price.outputCostPerMillionTokens,
        price.cacheReadCostPerMillionTokens ?? null,
        price.cacheWriteCostPerMillionTokens ?? null
      ])
  )

/** What the app can ask a computer's server. */
export const createServerQueries = <R, ER>(
  runtime: ConnectionRuntime<R, ER>,
  settingsValueAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerSettings | null>
) => {
  const usagePricesAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => usagePriceSignature(get(settingsValueAtom(environmentId)))).pipe(
      Atom.withLabel(`environment-data:server:usage-prices:${environmentId}`)
    )
  )
  return {
    traceDiagnostics: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:server:trace-diagnostics",
      tag: WS_METHODS.serverGetTraceDiagnostics
    }),
    processDiagnostics: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:server:process-diagnostics",
      tag: WS_METHODS.serverGetProcessDiagnostics
    }),
    hostResources: createEnvironmentQueryAtomFamily(runtime, {
      label: "environment-data:server:host-resources",
      execute: (input: MethodInput<typeof WS_METHODS.serverGetHostResources>) =>
        request(WS_METHODS.serverGetHostResources, input, "5 seconds"),
      staleTimeMs: 5_000,
      idleTtlMs: 0
    }),
    processResourceHistory: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:server:process-resource-history",
      tag: WS_METHODS.serverGetProcessResourceHistory
    }),
    resourceTelemetryHistory: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:server:resource-telemetry-history",
      tag: WS_METHODS.serverGetResourceTelemetryHistory,
      staleTimeMs: 5_000
    }),
    usageSummary: createEnvironmentRpcQueryAtomFamily(runtime, {
      label: "environment-data:server:usage-summary",
      tag: WS_METHODS.serverGetUsageSummary,
      staleTimeMs: 60_000,
      refreshTrigger: ({ environmentId }) => usagePricesAtom(environmentId)
    }),
    providerAuthState: createEnvironmentRpcSubscriptionAtomFamily(runtime, {
      label: "environment-data:provider:auth-state",
      tag: WS_METHODS.providerAuthSubscribe,
      idleTtlMs: 0
    }),
    providerInstallState: createEnvironmentRpcSubscriptionAtomFamily(runtime, {
      label: "environment-data:provider:install-state",
      tag: WS_METHODS.providerInstallSubscribe,
      idleTtlMs: 0
    }),
    resourceTelemetry: createEnvironmentRpcSubscriptionAtomFamily(runtime, {
      label: "environment-data:server:resource-telemetry",
      tag: WS_METHODS.subscribeResourceTelemetry,
      idleTtlMs: 0
    })
  }
}
