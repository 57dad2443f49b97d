import { useAtomValue } from "@effect/atom-react/Hooks"
import { presentConnectionState } from "@quarnix/client-runtime/connection/presentation"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { request } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import { createEnvironmentQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { AssetCreateUrlResult, AssetResource } from "@quarnix/contracts/workspace/assets"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { FilePath } from "../../platform/storage/files/filePath"
import { readPiece } from "../computers/acrossBreaks"
import { environmentCatalog } from "../environmentCatalog"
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
import { fileOriginAtom } from "./fileOrigin"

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

/**
 * The address of a film that is about to be played. One that may expire soon is asked for anew, because the film may have been
 * opened an hour ago. Null if there is none.
 */
export const lastingAssetUrl = async (
  environmentId: EnvironmentId,
  input: AskedAsset
): Promise<string | null> => {
  const baseUrl = appAtomRegistry.get(fileOriginAtom(environmentId))
  const asked = await executeAtomQuery(appAtomRegistry, assetUrlAtom({ environmentId, input }), {
    reportFailure: false,
    reportDefect: false
  })
  const answer = Option.getOrNull(AsyncResult.value(asked))
  return answer && baseUrl && resolveAssetUrl(baseUrl, answer.relativeUrl)
}

/** Takes the place of the question where the computer could not serve the file anyway. */
const unaskedAtom = Atom.make(AsyncResult.initial<AssetCreateUrlResult>()).pipe(
  Atom.withLabel("asset-url:empty")
)

type Attachment = Extract<AssetResource, { readonly _tag: "attachment" }>

/** Whether the file comes in pieces over the connection. That needs no address, so it works over the relay too. */
export const comesInPieces = (
  resource: AssetResource,
  capabilities: ExecutionEnvironmentCapabilities | undefined
): resource is Attachment =>
  resource._tag === "attachment" && capabilities?.veskoraAttachmentTransfer !== undefined

/** Brings an attachment that comes in pieces to this phone, unless it is here. */
export const fetchAttachment = (
  environmentId: EnvironmentId,
  { attachmentId }: Attachment
): Promise<FilePath> =>
  ensureLocalAttachmentFile({
    environmentId,
    attachmentId,
    readChunk: (input) =>
      readPiece(environmentId, input.offset, () => attachmentEnvironment.readChunk(environmentId, input))
  })

/** Follows the address of a file, for as long as a view shows it. Without a file, nothing is asked. */
export const useAssetUrlState = (
  environmentId: EnvironmentId,
  resource: AssetResource | null,
  mentionedIn?: string
): AssetUrlState => {
  const state = Option.getOrNull(AsyncResult.value(useAtomValue(environmentCatalog.stateAtom(environmentId))))
  const baseUrl = useAtomValue(fileOriginAtom(environmentId))
  const isServed = resource !== null && (baseUrl === null || !isRelayOnlyBackendOrigin(baseUrl))
  const asked = useAtomValue(
    isServed ? assetUrlAtom({ environmentId, input: { resource, mentionedIn } }) : unaskedAtom
  )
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
  const baseUrl = useCell(environmentId === null ? null : fileOriginAtom(environmentId))
  const ask = useAtomQueryRunner(assetUrlAtom, { refresh: true, reportFailure: false })
  return async () => {
    if (environmentId === null || resource === null) return null
    if (baseUrl === null) return null
    if (isRelayOnlyBackendOrigin(baseUrl)) throw new Error(RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE)
    const answer = Option.getOrNull(AsyncResult.value(await ask({ environmentId, input: { resource } })))
    return answer === null ? null : resolveAssetUrl(baseUrl, answer.relativeUrl)
  }
}
