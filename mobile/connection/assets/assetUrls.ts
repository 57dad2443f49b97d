import { useAtomValue } from "@effect/atom-react/Hooks"
import { presentConnectionState } from "@quarnix/client-runtime/connection/presentation"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { request } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import { createEnvironmentQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { AssetCreateUrlResult, AssetResource } from "@quarnix/contracts/workspace/assets"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { readPiece } from "../computers/acrossBreaks"
import { environmentCatalog, environmentSession, usePreparedConnection } from "../environmentCatalog"
import { useEnvironmentServerConfig } from "../environmentServers"
import { connectionAtomRuntime } from "../runtime/connectionRuntime"
import { useAtomQueryRunner } from "../useAtomQueryRunner"
import { useCell } from "../useCell"
import { ensureLocalAttachmentFile } from "./assetUrlAttachments"
import {
  type AssetUrlState,
  deriveAssetUrlState,
  RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE,
  resolveAssetUrl
} from "./assetUrlState"
import { attachmentEnvironment } from "./attachmentEnvironment"

interface AskedAsset {
  readonly resource: AssetResource
  /** The reply that shows the file. Each reply asks for a new address: at a known one, a changed file is not loaded again. */
  readonly mentionedIn?: string | undefined
}

/** Computers serve an address for an hour. Until half of it is over the same one is shown again, from the cache. */
const FRESH_MS = 1_800_000

export const assetUrlAtom = createEnvironmentQueryAtomFamily(connectionAtomRuntime, {
  label: "environment-data:assets:create-url",
  execute: ({ resource }: AskedAsset) => request(WS_METHODS.assetsCreateUrl, { resource }),
  staleTimeMs: FRESH_MS,
  idleTtlMs: FRESH_MS
})

/** Asks the computer for the address of a file again, to learn whether the file is still there. */
export const findAsset = (environmentId: EnvironmentId, resource: AssetResource) =>
  executeAtomQuery(appAtomRegistry, assetUrlAtom({ environmentId, input: { resource } }), {
    refresh: true,
    reportFailure: false,
    reportDefect: false
  })

/** Takes the place of the question where the computer could not serve the file anyway. */
const unaskedAtom = Atom.make(AsyncResult.initial<AssetCreateUrlResult>()).pipe(
  Atom.withLabel("asset-url:empty")
)

const fetchAttachment = (environmentId: EnvironmentId, attachmentId: string): Promise<FilePath> =>
  ensureLocalAttachmentFile({
    environmentId,
    attachmentId,
    readChunk: (input) =>
      readPiece(environmentId, input.offset, () => attachmentEnvironment.readChunk(environmentId, input))
  })

/** An attachment that comes in pieces, as a file on this phone. What failed is tried again with the next connection. */
const localAttachmentAtom = Atom.family((key: string) => {
  const [environmentId, attachmentId] = JSON.parse(key) as readonly [EnvironmentId, string]
  const connection = environmentSession.preparedConnectionValueAtom(environmentId)
  return Atom.make((get) =>
    Effect.acquireRelease(
      Effect.tryPromise(async () => files.uri(await fetchAttachment(environmentId, attachmentId))),
      (uri) => Effect.sync(() => files.releaseUri(uri))
    ).pipe(Effect.tapError(() => Effect.sync(() => get.subscribe(connection, () => get.refreshSelf()))))
  ).pipe(Atom.withLabel(`local-attachment:${attachmentId}`))
})

const localAssetState = (fetched: AsyncResult.AsyncResult<string, unknown>): AssetUrlState => {
  const url = Option.getOrNull(AsyncResult.value(fetched))
  if (url !== null) return { _tag: "Success", url, imageDimensions: null }
  return AsyncResult.isFailure(fetched) && !fetched.waiting
    ? { _tag: "Failure", reason: "failed" }
    : { _tag: "Loading" }
}

/** Whether the file comes in pieces over the connection. That needs no address, so it works over the relay too. */
const useIsTransferred = (environmentId: EnvironmentId | null, resource: AssetResource | null): boolean =>
  useEnvironmentServerConfig(environmentId)?.environment.capabilities.veskoraAttachmentTransfer !==
    undefined && resource?._tag === "attachment"

/** Follows the address of a file, for as long as a view shows it. */
export const useAssetUrlState = (
  environmentId: EnvironmentId,
  resource: AssetResource,
  mentionedIn?: string
): AssetUrlState => {
  const state = Option.getOrNull(AsyncResult.value(useAtomValue(environmentCatalog.stateAtom(environmentId))))
  const baseUrl = usePreparedConnection(environmentId)?.httpBaseUrl ?? null
  const isTransferred = useIsTransferred(environmentId, resource)
  const isServed = !isTransferred && (baseUrl === null || !isRelayOnlyBackendOrigin(baseUrl))
  const asked = useAtomValue(
    isServed ? assetUrlAtom({ environmentId, input: { resource, mentionedIn } }) : unaskedAtom
  )
  const local = useCell(
    isTransferred && resource._tag === "attachment"
      ? localAttachmentAtom(JSON.stringify([environmentId, resource.attachmentId]))
      : null
  )
  if (local !== null) return localAssetState(local)
  return deriveAssetUrlState({
    phase: state === null ? "available" : presentConnectionState(state).phase,
    baseUrl,
    asked
  })
}

/** Asks for a new address when the user presses. Gives null if there is none, or throws the reason, in words for the user. */
export const useRefreshAssetUrl = (
  environmentId: EnvironmentId | null,
  resource: AssetResource | null
): (() => Promise<string | null>) => {
  const baseUrl = usePreparedConnection(environmentId)?.httpBaseUrl
  const isTransferred = useIsTransferred(environmentId, resource)
  const ask = useAtomQueryRunner(assetUrlAtom, { refresh: true, reportFailure: false })
  return async () => {
    if (environmentId === null || resource === null) return null
    if (isTransferred && resource._tag === "attachment") {
      return files.uri(await fetchAttachment(environmentId, resource.attachmentId))
    }
    if (baseUrl === undefined) return null
    if (isRelayOnlyBackendOrigin(baseUrl)) throw new Error(RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE)
    const answer = Option.getOrNull(AsyncResult.value(await ask({ environmentId, input: { resource } })))
    return answer === null ? null : resolveAssetUrl(baseUrl, answer.relativeUrl)
  }
}
