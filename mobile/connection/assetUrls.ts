import { useAtomValue } from "@effect/atom-react/Hooks"
import { presentConnectionState } from "@quarnix/client-runtime/connection/presentation"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import { createEnvironmentRpcQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { AssetResource } from "@quarnix/contracts/workspace/assets"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import {
  type AssetUrlState,
  deriveAssetUrlState,
  RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE,
  resolveAssetUrl
} from "./assetUrlState"
import { environmentCatalog, usePreparedConnection } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useAtomQueryRunner } from "./useAtomQueryRunner"

/** Computers serve an address for an hour. Until half of it is over the same one is shown again, from the cache. */
const FRESH_MS = 1_800_000

const assetUrlAtom = createEnvironmentRpcQueryAtomFamily(connectionAtomRuntime, {
  label: "environment-data:assets:create-url",
  tag: WS_METHODS.assetsCreateUrl,
  staleTimeMs: FRESH_MS,
  idleTtlMs: FRESH_MS
})

/** Asks the computer anew for the address of a file: whether it still has it shows by that. */
export const findAsset = (environmentId: EnvironmentId, resource: AssetResource) =>
  executeAtomQuery(appAtomRegistry, assetUrlAtom({ environmentId, input: { resource } }), {
    refresh: true,
    reportFailure: false,
    reportDefect: false
  })

/** Follows the address of a file, for as long as a view shows it. */
export const useAssetUrlState = (environmentId: EnvironmentId, resource: AssetResource): AssetUrlState => {
  const state = Option.getOrNull(AsyncResult.value(useAtomValue(environmentCatalog.stateAtom(environmentId))))
  return deriveAssetUrlState({
    phase: state === null ? "available" : presentConnectionState(state).phase,
    baseUrl: usePreparedConnection(environmentId)?.httpBaseUrl ?? null,
    asked: useAtomValue(assetUrlAtom({ environmentId, input: { resource } }))
  })
}

/** Asks for a new address, at the moment of a press. Null where there is none, and a reason for the user where one is known. */
export const useRefreshAssetUrl = (
  environmentId: EnvironmentId | null,
  resource: AssetResource | null
): (() => Promise<string | null>) => {
  const baseUrl = usePreparedConnection(environmentId)?.httpBaseUrl
  const ask = useAtomQueryRunner(assetUrlAtom, { refresh: true, reportFailure: false })
  return async () => {
    if (environmentId === null || resource === null || baseUrl === undefined) return null
    if (isRelayOnlyBackendOrigin(baseUrl)) throw new Error(RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE)
    const answer = Option.getOrNull(AsyncResult.value(await ask({ environmentId, input: { resource } })))
    return answer === null ? null : resolveAssetUrl(baseUrl, answer.relativeUrl)
  }
}
