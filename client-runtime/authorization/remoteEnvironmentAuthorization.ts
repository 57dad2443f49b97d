import type { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Clock from "effect/Clock"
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
  /** Carries a ticket that serves once. */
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
    /** Forgets what is kept of a computer that was paired anew. */
    readonly invalidate?: (environmentId: EnvironmentId) => Effect.Effect<void, ConnectionTransientError>
  }
>()("@quarnix/client-runtime/authorization/service/RemoteEnvironmentAuthorization") {}

/** A reconnect this soon after the last one trusts that the same computer still answers at the address. */
const DESCRIPTOR_FRESH_MS = 10_000

interface CheckedDescriptor {
  readonly httpBaseUrl: string
  readonly descriptor: ExecutionEnvironmentDescriptor
  readonly checkedAt: number
}

type AuthorizeBearer = RemoteEnvironmentAuthorization["Service"]["authorizeBearer"]

/** `forget` makes the next connection ask a computer anew who it is. */
export const makeBearerAuthorization = Effect.fnUntraced(function* (spanName: string) {
  const presentation = yield* ClientPresentation
  const http = yield* HttpClient.HttpClient
  const checked = new Map<EnvironmentId, CheckedDescriptor>()

  const describe = Effect.fnUntraced(function* (
    expected: EnvironmentId,
    httpBaseUrl: string,
    connectionMethod: "direct" | "ssh"
  ) {
    const now = yield* Clock.currentTimeMillis
    const known = checked.get(expected)
    if (known?.httpBaseUrl === httpBaseUrl && known.checkedAt + DESCRIPTOR_FRESH_MS > now)
      return known.descriptor
    const descriptor = yield* fetchRemoteEnvironmentDescriptor({ httpBaseUrl }).pipe(
      Effect.mapError((error) => mapRemoteEnvironmentError(error, connectionMethod))
    )
    if (descriptor.environmentId !== expected) {
      return yield* environmentMismatchError({ expected, actual: descriptor.environmentId })
    }
    checked.set(expected, { httpBaseUrl, descriptor, checkedAt: now })
    return descriptor
  })

  const authorizeBearer: AuthorizeBearer = Effect.fn(spanName)(
    function* (request): Effect.fn.Return<RemoteEnvironmentAccess, ConnectionError, HttpClient.HttpClient> {
      const { bearerToken, connectionMethod, expectedEnvironmentId, httpBaseUrl, wsBaseUrl } = request
      const descriptor = yield* describe(expectedEnvironmentId, httpBaseUrl, connectionMethod)
      const socketUrl = yield* resolveRemoteWebSocketConnectionUrl({
        httpBaseUrl,
        wsBaseUrl,
        bearerToken,
        clientMetadata: presentation.metadata,
        connectionMethod
      }).pipe(Effect.mapError((error) => mapRemoteEnvironmentError(error)))
      return {
        environmentId: descriptor.environmentId,
        label: descriptor.label,
        httpBaseUrl,
        socketUrl,
        httpAuthorization: { _tag: "Bearer", token: bearerToken }
      }
    },
    Effect.provideService(HttpClient.HttpClient, http)
  )
  return { authorizeBearer, forget: (environmentId: EnvironmentId) => checked.delete(environmentId) }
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
    ({ authorizeBearer }) =>
      RemoteEnvironmentAuthorization.of({
        authorizeBearer,
        authorizeDpop: () => unsupported,
        authorizeDpopHttp: () => unsupported
      })
  )
)
