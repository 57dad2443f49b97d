import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { RelayEnvironmentConnectScope } from "@quarnix/contracts/relay/relayAccess"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as HttpClient from "effect/http/HttpClient"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Semaphore from "effect/Semaphore"
import {
  exchangeRemoteDpopAccessToken,
  resolveRemoteDpopWebSocketConnectionUrl
} from "../authorization/dpopRequests.ts"
import { ManagedRelayDpopSigner } from "../authorization/dpopSigner.ts"
import { environmentEndpointUrl } from "../authorization/endpointUrls.ts"
import type { RemoteDpopAccessToken } from "../authorization/remoteDpopAccessToken.ts"
import {
  makeBearerAuthorization,
  type RemoteEnvironmentAccess,
  RemoteEnvironmentAuthorization,
  type RemoteEnvironmentHttpAccess
} from "../authorization/remoteEnvironmentAuthorization.ts"
import { fetchRemoteEnvironmentDescriptor } from "../authorization/remoteRequests.ts"
import { RemoteDpopAccessTokenStore } from "../authorization/tokenStore.ts"
import { environmentMismatchError, mapRemoteEnvironmentError } from "../connection/errorMapping.ts"
import {
  ConnectionBlockedError,
  type ConnectionError,
  ConnectionTransientError
} from "../connection/errors.ts"
import { ClientPresentation } from "../platform/capabilities.ts"
import { type CloudIdentity, CloudSession, RelayDeviceIdentity } from "../platform/cloudCapabilities.ts"
import { withRelayClientTracing } from "../relay/relayTracer.ts"
import { ManagedRelayClient } from "./managedRelayClient.ts"
import { mapManagedRelayError, mapRemoteDpopEnvironmentError } from "./relayErrorMapping.ts"

/** A token that expires sooner is renewed before it is used again. */
const REFRESH_SKEW_MS = 60_000
/** Short, because a kept token may have been revoked: then a new one is fetched. */
const KEPT_TOKEN_TICKET_TIMEOUT_MS = 3_000
const RENEWAL_TIMEOUT_MS = 30_000

const blocked = (reason: "authentication" | "configuration", detail: string) =>
  new ConnectionBlockedError({ reason, detail })

const signInChanged = () =>
  blocked("authentication", "Your cloud sign-in changed. Sign in again to authorize the environment.")

type SocketFailure = Parameters<typeof mapRemoteDpopEnvironmentError>[0] | ConnectionError

const mapDpopSocketError = (error: SocketFailure): ConnectionError =>
  error._tag === "ConnectionBlockedError" || error._tag === "ConnectionTransientError"
    ? error
    : mapRemoteDpopEnvironmentError(error)

/** A token that is being fetched. If the call that started this is cancelled, it goes on for the next call. */
interface Renewal {
  readonly identity: CloudIdentity
  readonly thumbprint: string
  readonly fiber: Fiber.Fiber<RemoteDpopAccessToken, ConnectionError>
}

interface Obtained {
  readonly token: RemoteDpopAccessToken
  readonly wasKept: boolean
  readonly identity: CloudIdentity
}

interface TokenRequest {
  readonly expectedEnvironmentId: EnvironmentId
  readonly rejectedAccessToken?: string
}

const httpAccess = ({ token }: Obtained): RemoteEnvironmentHttpAccess => ({
  environmentId: token.environmentId,
  label: token.label,
  httpBaseUrl: token.endpoint.httpBaseUrl,
  httpAuthorization: {
    _tag: "Dpop",
    accessToken: token.accessToken,
    expiresAtEpochMs: token.expiresAtEpochMs
  }
})

/** Authorizes clients that have a cloud session. The account's computers need no pairing: the relay vouches for the client. */
export const make = Effect.gen(function* () {
  const scope = yield* Effect.scope
  const http = yield* HttpClient.HttpClient
  const presentation = yield* ClientPresentation
  const signer = yield* ManagedRelayDpopSigner
  const relay = yield* ManagedRelayClient
  const session = yield* CloudSession
  const device = yield* RelayDeviceIdentity
  const store = yield* RemoteDpopAccessTokenStore
  const authorizeBearer = yield* makeBearerAuthorization("clientRuntime.connection.remote.authorizeBearer")

  /** Guards the store and the two maps: which token counts is decided by one request at a time. */
  const inTurn = (yield* Semaphore.make(1)).withPermits(1)
  const handedOut = new Map<
    EnvironmentId,
    { readonly accessToken: string; readonly identity: CloudIdentity }
  >()
  const renewals = new Map<EnvironmentId, Renewal>()

  const ensureSignedIn = Effect.fnUntraced(function* (identity: CloudIdentity) {
    if (Option.getOrUndefined(yield* session.identity) !== identity) return yield* signInChanged()
  })

  /** Forgets a refused token. If a newer one has been stored since, that one stays. */
  const discard = Effect.fnUntraced(function* (environmentId: EnvironmentId, accessToken: string) {
    const kept = Option.getOrUndefined(yield* store.get(environmentId))
    if (kept?.accessToken !== accessToken) return
    yield* store.remove(environmentId)
    handedOut.delete(environmentId)
  })

  const bootstrap = Effect.fn("relay.connection.bootstrap.obtain")(function* (
    environmentId: EnvironmentId,
    identity: CloudIdentity
  ) {
    yield* ensureSignedIn(identity)
    const clerkToken = yield* Effect.withSpan(
      session.clerkToken,
      "relay.connection.cloudSessionToken.resolve"
    )
    const deviceId = yield* Effect.withSpan(device.deviceId, "relay.connection.deviceIdentity.resolve")
    yield* ensureSignedIn(identity)
    const answer = yield* relay
      .connectEnvironment({
        clerkToken,
        scopes: [RelayEnvironmentConnectScope],
        environmentId,
        ...(Option.isSome(deviceId) && { deviceId: deviceId.value })
      })
      .pipe(Effect.mapError(mapManagedRelayError))
    if (answer.environmentId !== environmentId) {
      return yield* environmentMismatchError({ expected: environmentId, actual: answer.environmentId })
    }
    yield* ensureSignedIn(identity)
    return answer
  })

  const exchange = Effect.fn("clientRuntime.connection.remote.exchangeDpopToken")(function* (
    environmentId: EnvironmentId,
    thumbprint: string,
    identity: CloudIdentity
  ) {
    const { credential, endpoint } = yield* bootstrap(environmentId, identity)
    const { httpBaseUrl } = endpoint
    const descriptor = yield* fetchRemoteEnvironmentDescriptor({ httpBaseUrl }).pipe(
      Effect.withSpan("environment.authorization.descriptor"),
      Effect.mapError((error) => mapRemoteEnvironmentError(error, "relay"))
    )
    if (descriptor.environmentId !== environmentId) {
      return yield* environmentMismatchError({ expected: environmentId, actual: descriptor.environmentId })
    }
    const dpopProof = yield* signer
      .createProof({ method: "POST", url: environmentEndpointUrl(httpBaseUrl, "/oauth/token") })
      .pipe(
        Effect.mapError(() =>
          blocked("configuration", "Could not create the environment authorization proof.")
        )
      )
    yield* ensureSignedIn(identity)
    const answer = yield* exchangeRemoteDpopAccessToken({
      httpBaseUrl,
      credential,
      dpopProof,
      scopes: presentation.scopes,
      clientMetadata: presentation.metadata
    }).pipe(
      Effect.withSpan("environment.authorization.accessToken.exchange"),
      Effect.mapError(mapRemoteDpopEnvironmentError)
    )
    const now = yield* Clock.currentTimeMillis
    const token: RemoteDpopAccessToken = {
      environmentId,
      ...(identity.accountId !== undefined && { accountId: identity.accountId }),
      label: descriptor.label,
      endpoint,
      accessToken: answer.access_token,
      expiresAtEpochMs: now + answer.expires_in * 1000,
      dpopThumbprint: thumbprint
    }
    return token
  })

  const keep = Effect.fnUntraced(function* (token: RemoteDpopAccessToken, identity: CloudIdentity) {
    const { accessToken, environmentId } = token
    yield* ensureSignedIn(identity)
    yield* Effect.withSpan(store.put(token), "environment.authorization.accessToken.persist")
    // Somebody else may have signed in while the token was written.
    yield* Effect.tapError(ensureSignedIn(identity), () => discard(environmentId, accessToken))
    handedOut.set(environmentId, { accessToken, identity })
  })

  const startRenewal = Effect.fnUntraced(function* (
    environmentId: EnvironmentId,
    thumbprint: string,
    identity: CloudIdentity
  ) {
    const end = Effect.sync(() => {
      if (renewals.get(environmentId) === renewal) renewals.delete(environmentId)
    })
    const fiber = yield* exchange(environmentId, thumbprint, identity).pipe(
      Effect.tap((token) => inTurn(Effect.andThen(keep(token, identity), end))),
      Effect.timeoutOrElse({
        duration: RENEWAL_TIMEOUT_MS,
        orElse: () =>
          Effect.fail(
            new ConnectionTransientError({
              reason: "timeout",
              detail: "Timed out renewing the environment credential."
            })
          )
      }),
      Effect.ensuring(inTurn(end)),
      Effect.provideService(HttpClient.HttpClient, http),
      Effect.forkIn(scope)
    )
    const renewal: Renewal = { identity, thumbprint, fiber }
    renewals.set(environmentId, renewal)
    return fiber
  })

  const obtainToken = Effect.fn("clientRuntime.connection.remote.getDpopToken")(function* (
    request: TokenRequest
  ) {
    const { expectedEnvironmentId: environmentId, rejectedAccessToken } = request
    const identity = Option.getOrUndefined(yield* session.identity)
    if (identity === undefined) return yield* signInChanged()
    const thumbprint = yield* signer.thumbprint.pipe(
      Effect.withSpan("environment.authorization.dpopKey.resolve"),
      Effect.mapError(() => blocked("configuration", "Could not load the environment authorization key."))
    )

    const isUsable = (kept: RemoteDpopAccessToken, now: number) => {
      const last = handedOut.get(environmentId)
      return (
        kept.environmentId === environmentId &&
        kept.accountId === identity.accountId &&
        kept.dpopThumbprint === thumbprint &&
        kept.expiresAtEpochMs > now + REFRESH_SKEW_MS &&
        kept.accessToken !== rejectedAccessToken &&
        (last?.accessToken !== kept.accessToken || last.identity === identity)
      )
    }
    const found = yield* inTurn(
      Effect.gen(function* () {
        yield* ensureSignedIn(identity)
        const now = yield* Clock.currentTimeMillis
        const kept = Option.getOrUndefined(
          yield* Effect.withSpan(store.get(environmentId), "environment.authorization.accessToken.cache")
        )
        if (kept !== undefined && isUsable(kept, now)) {
          handedOut.set(environmentId, { accessToken: kept.accessToken, identity })
          return { kept }
        }
        if (rejectedAccessToken !== undefined) yield* discard(environmentId, rejectedAccessToken)
        const running = renewals.get(environmentId)
        const isShared = running?.identity === identity && running.thumbprint === thumbprint
        return {
          renewal: isShared ? running.fiber : yield* startRenewal(environmentId, thumbprint, identity)
        }
      })
    )
    const wasKept = found.kept !== undefined
    yield* Effect.annotateCurrentSpan("connection.remote_token_cache", wasKept ? "hit" : "miss")
    const token = wasKept ? found.kept : yield* Fiber.join(found.renewal)
    yield* ensureSignedIn(identity)
    const obtained: Obtained = { token, wasKept, identity }
    return obtained
  })

  const socketUrlFor = Effect.fn("clientRuntime.connection.remote.createDpopSocketUrl")(
    function* ({ accessToken, endpoint }: RemoteDpopAccessToken, timeoutMs?: number) {
      const { httpBaseUrl, wsBaseUrl } = endpoint
      const dpopProof = yield* signer
        .createProof({
          method: "POST",
          url: environmentEndpointUrl(httpBaseUrl, "/api/auth/websocket-ticket"),
          accessToken
        })
        .pipe(
          Effect.mapError(() =>
            blocked("configuration", "Could not create the websocket authorization proof.")
          )
        )
      return yield* resolveRemoteDpopWebSocketConnectionUrl({
        httpBaseUrl,
        wsBaseUrl,
        accessToken,
        dpopProof,
        clientMetadata: presentation.metadata,
        connectionMethod: "relay",
        timeoutMs
      })
    },
    Effect.provideService(HttpClient.HttpClient, http)
  )

  const access = Effect.fnUntraced(function* (obtained: Obtained, socketUrl: string) {
    yield* ensureSignedIn(obtained.identity)
    const result: RemoteEnvironmentAccess = { ...httpAccess(obtained), socketUrl }
    return result
  })

  const authorizeDpop = Effect.fn("clientRuntime.connection.remote.authorizeDpop")(function* (request: {
    readonly expectedEnvironmentId: EnvironmentId
  }) {
    let obtained = yield* obtainToken(request)
    if (obtained.wasKept) {
      const first = yield* Effect.result(socketUrlFor(obtained.token, KEPT_TOKEN_TICKET_TIMEOUT_MS))
      if (first._tag === "Success") return yield* access(obtained, first.success)
      if (first.failure._tag === "ConnectionBlockedError") return yield* first.failure
      obtained = yield* obtainToken({ ...request, rejectedAccessToken: obtained.token.accessToken })
    }
    const { accessToken, environmentId } = obtained.token
    const socketUrl = yield* socketUrlFor(obtained.token).pipe(
      Effect.tapError(() => inTurn(discard(environmentId, accessToken))),
      Effect.mapError(mapDpopSocketError)
    )
    return yield* access(obtained, socketUrl)
  }, Effect.withSpan("environment.authorization"))

  return RemoteEnvironmentAuthorization.of({
    authorizeBearer,
    authorizeDpop: (request) => withRelayClientTracing(authorizeDpop(request)),
    authorizeDpopHttp: (request) =>
      obtainToken(request).pipe(
        Effect.map(httpAccess),
        Effect.withSpan("environment.authorization.http"),
        withRelayClientTracing
      ),
    invalidate: Effect.fn("clientRuntime.connection.remote.invalidate")(function* (environmentId) {
      handedOut.delete(environmentId)
      renewals.delete(environmentId)
      yield* store.remove(environmentId)
    }, inTurn)
  })
})

export const layer = Layer.effect(RemoteEnvironmentAuthorization, make)
