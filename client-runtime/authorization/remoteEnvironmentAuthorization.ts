import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import * as Layer from "effect/Layer"
import { environmentMismatchError, mapRemoteEnvironmentError } from "../connection/errorMapping.ts"
import {
  ConnectionBlockedError,
  type ConnectionError,
  type ConnectionTransientError
} from "../connection/errors.ts"
import type { HttpAuthorization } from "../connection/preparedConnection.ts"
import { ClientPresentation } from "../platform/capabilities.ts"
import { fetchRemoteEnvironmentDescriptor, resolveRemoteWebSocketConnectionUrl } from "./remoteRequests.ts"

export interface RemoteEnvironmentHttpAccess {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly httpBaseUrl: string
  readonly httpAuthorization: HttpAuthorization
}

export interface RemoteEnvironmentAccess extends RemoteEnvironmentHttpAccess {
  /** The address carries a ticket that opens one socket only. */
  readonly socketUrl: string
}

/** Turns what is saved about a computer into what opens its socket and its HTTP API. */
export class RemoteEnvironmentAuthorization extends Context.Service<
  RemoteEnvironmentAuthorization,
  {
    readonly authorizeBearer: (request: {
      readonly expectedEnvironmentId: EnvironmentId
      readonly httpBaseUrl: string
      readonly wsBaseUrl: string
      readonly bearerToken: string
      readonly connectionMethod: "direct" | "ssh"
    }) => Effect.Effect<RemoteEnvironmentAccess, ConnectionError>
    readonly authorizeDpop: (request: {
      readonly expectedEnvironmentId: EnvironmentId
    }) => Effect.Effect<RemoteEnvironmentAccess, ConnectionError>
    readonly authorizeDpopHttp: (request: {
      readonly expectedEnvironmentId: EnvironmentId
      readonly rejectedAccessToken?: string
    }) => Effect.Effect<RemoteEnvironmentHttpAccess, ConnectionError>
    /** Forgets the access token of a computer that was paired again. */
    readonly invalidate?: (environmentId: EnvironmentId) => Effect.Effect<void, ConnectionTransientError>
  }
>()("@quarnix/client-runtime/authorization/service/RemoteEnvironmentAuthorization") {}

type AuthorizeBearer = RemoteEnvironmentAuthorization["Service"]["authorizeBearer"]

/** Before each connection, asks the computer at the address who it is: another one must not be given the token. */
export const makeBearerAuthorization = Effect.fnUntraced(function* (spanName: string) {
  const presentation = yield* ClientPresentation
  const http = yield* HttpClient.HttpClient

  const authorizeBearer: AuthorizeBearer = Effect.fn(spanName)(
    function* (request): Effect.fn.Return<RemoteEnvironmentAccess, ConnectionError, HttpClient.HttpClient> {
      const { bearerToken, connectionMethod, expectedEnvironmentId, httpBaseUrl, wsBaseUrl } = request
      const { environmentId, label } = yield* fetchRemoteEnvironmentDescriptor({ httpBaseUrl }).pipe(
        Effect.mapError((error) => mapRemoteEnvironmentError(error, connectionMethod))
      )
      if (environmentId !== expectedEnvironmentId) {
        return yield* environmentMismatchError({ expected: expectedEnvironmentId, actual: environmentId })
      }
      const socketUrl = yield* resolveRemoteWebSocketConnectionUrl({
        httpBaseUrl,
        wsBaseUrl,
        bearerToken,
        clientMetadata: presentation.metadata,
        connectionMethod
      }).pipe(Effect.mapError((error) => mapRemoteEnvironmentError(error)))
      return {
        environmentId,
        label,
        httpBaseUrl,
        socketUrl,
        httpAuthorization: { _tag: "Bearer", token: bearerToken }
      }
    },
    Effect.provideService(HttpClient.HttpClient, http)
  )
  return authorizeBearer
})

const unsupported = Effect.suspend(
  () =>
    new ConnectionBlockedError({
      reason: "unsupported",
      detail: "Managed relay connections are not available in the mobile client."
    })
)

/** Bearer credentials only: what a client without a cloud session of its own can use. */
export const directLayer = Layer.effect(
  RemoteEnvironmentAuthorization,
  Effect.map(
    makeBearerAuthorization("clientRuntime.connection.remote.authorizeBearer.direct"),
    (authorizeBearer) =>
      RemoteEnvironmentAuthorization.of({
        authorizeBearer,
        authorizeDpop: () => unsupported,
        authorizeDpopHttp: () => unsupported
      })
  )
)
