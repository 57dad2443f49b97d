import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import type {
  RemoteEnvironmentAccess,
  RemoteEnvironmentAuthorization
} from "../authorization/remoteEnvironmentAuthorization.ts"
import { ConnectionBlockedError, type ConnectionError } from "../connection/errors.ts"
import { isRelayOnlyBackendOrigin, type RelayPairingMetadata } from "./relayPairing.ts"
import { relaySocketUrl } from "./relaySocketUrl.ts"

const relayDetailsLost = Effect.suspend(
  () =>
    new ConnectionBlockedError({
      reason: "configuration",
      detail: "这台电脑的中转信息丢失，请删除后重新扫码配对。"
    })
)

const labelOf = ({ backendOrigin, label }: RelayPairingMetadata): string =>
  label ?? new URL(backendOrigin).host

/** Sends the socket of a computer over the relay if it was paired for that. This takes no request of its own. */
export const makeRelayAuthorization = (
  direct: RemoteEnvironmentAuthorization["Service"],
  pairingOf: (environmentId: EnvironmentId) => Effect.Effect<RelayPairingMetadata | null, ConnectionError>,
  metadata: AuthClientPresentationMetadata
): RemoteEnvironmentAuthorization["Service"] => ({
  ...direct,
  authorizeBearer: Effect.fnUntraced(function* (request): Effect.fn.Return<
    RemoteEnvironmentAccess,
    ConnectionError
  > {
    const { bearerToken, expectedEnvironmentId: environmentId, httpBaseUrl, wsBaseUrl } = request
    const pairing = yield* pairingOf(environmentId)
    if (pairing !== null) {
      return {
        environmentId,
        label: labelOf(pairing),
        httpBaseUrl,
        socketUrl: relaySocketUrl(wsBaseUrl, environmentId, metadata),
        httpAuthorization: { _tag: "Bearer", token: bearerToken }
      }
    }
    return yield* isRelayOnlyBackendOrigin(httpBaseUrl) ? relayDetailsLost : direct.authorizeBearer(request)
  })
})
