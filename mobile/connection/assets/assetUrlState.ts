import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import type { AssetCreateUrlResult, AssetImageDimensions } from "@quarnix/contracts/workspace/assets"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"

/** Where a file of a computer can be loaded from. */
export type AssetUrlState =
  | { readonly _tag: "Loading" }
  | { readonly _tag: "Success"; readonly url: string; readonly imageDimensions: AssetImageDimensions | null }
  | { readonly _tag: "Failure"; readonly reason: "relay-only" | "disconnected" | "failed" }

export const RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE = "经中转暂不支持预览或下载"

/** The full address of a file. Null for an address that leads to another host: a computer serves its files itself. */
export const resolveAssetUrl = (baseUrl: string, relativeUrl: string): string | null => {
  const url = URL.canParse(relativeUrl, baseUrl) ? new URL(relativeUrl, baseUrl) : null
  return url?.origin === new URL(baseUrl).origin ? url.href : null
}

interface AssetUrlAnswer {
  readonly phase: ConnectionPresentation["phase"]
  /** Where the computer is reached; null while it is not. */
  readonly baseUrl: string | null
  readonly asked: AsyncResult.AsyncResult<AssetCreateUrlResult, unknown>
}

const LOADING: AssetUrlState = { _tag: "Loading" }
const failure = (reason: Extract<AssetUrlState, { _tag: "Failure" }>["reason"]): AssetUrlState => ({
  _tag: "Failure",
  reason
})

export const deriveAssetUrlState = ({ asked, baseUrl, phase }: AssetUrlAnswer): AssetUrlState => {
  if (baseUrl !== null && isRelayOnlyBackendOrigin(baseUrl)) return failure("relay-only")
  if (phase === "offline" || phase === "reconnecting" || phase === "error") return failure("disconnected")
  const failed = failure(phase === "available" ? "disconnected" : "failed")
  if (AsyncResult.isFailure(asked)) return asked.waiting || phase === "connecting" ? LOADING : failed
  const answer = Option.getOrNull(AsyncResult.value(asked))
  if (answer === null || baseUrl === null) return LOADING
  const url = resolveAssetUrl(baseUrl, answer.relativeUrl)
  return url === null ? failed : { _tag: "Success", url, imageDimensions: answer.imageDimensions ?? null }
}
