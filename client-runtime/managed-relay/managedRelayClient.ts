import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { RelayAgentActivitySnapshotResponse } from "@quarnix/contracts/relay/agentActivity"
import type {
  RelayEnvironmentConnectResponse,
  RelayEnvironmentStatusResponse
} from "@quarnix/contracts/relay/environmentCredentials"
import type {
  RelayClientEnvironmentRecord,
  RelayEnvironmentLinkChallengeRequest,
  RelayEnvironmentLinkChallengeResponse,
  RelayEnvironmentLinkRequest,
  RelayEnvironmentLinkResponse
} from "@quarnix/contracts/relay/environmentLinks"
import type {
  RelayClientDeviceRecord,
  RelayDeviceRegistrationRequest,
  RelayLiveActivityRegistrationRequest
} from "@quarnix/contracts/relay/mobileDevices"
import {
  RelayAccessTokenType,
  RelayDpopAccessTokenScope,
  RelayDpopTokenExchangeGrantType,
  RelayJwtSubjectTokenType,
  RelayMobileRegistrationScope,
  type RelayPublicClientId
} from "@quarnix/contracts/relay/relayAccess"
import { RelayApi, type RelayOkResponse } from "@quarnix/contracts/relay/relayApi"
import { RelayProtectedError } from "@quarnix/contracts/relay/relayErrors"
import * as Clock from "effect/Clock"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as HttpApiClient from "effect/http-api/HttpApiClient"
import * as HttpClientError from "effect/http/HttpClientError"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import * as SynchronizedRef from "effect/SynchronizedRef"
import { ManagedRelayDpopSigner } from "../authorization/dpopSigner.ts"
import { encodeOAuthScope, oauthScopeSetEquals } from "../authorization/oauthScopes.ts"
import { withRelayClientTracing } from "../relay/relayTracer.ts"
import {
  ManagedRelayAccessTokenScopesUnexpectedError,
  type ManagedRelayClientError,
  ManagedRelayRequestFailedError,
  ManagedRelayRequestProofCreationError,
  ManagedRelayRequestTimeoutError,
  ManagedRelayTokenProofCreationError,
  ManagedRelayUrlInvalidError,
  RELAY_REQUESTS,
  type RelayRequest
} from "./managedRelayErrors.ts"
import { decodeRelayJwt } from "./relayJwt.ts"
import { normalizeSecureRelayUrl } from "./relayUrls.ts"

const MANAGED_RELAY_REQUEST_TIMEOUT_MS = 10_000

/** A token that expires sooner than this could expire on its way to the relay. */
const EXPIRY_MARGIN_MS = 5_000

/** An access token for the relay, bound to this client's proof key. A secret, like the key. */
export interface ManagedRelayCachedAccessToken {
  readonly accountId: string
  readonly clientId: string
  readonly relayUrl: string
  readonly thumbprint: string
  readonly scopes: ReadonlyArray<RelayDpopAccessTokenScope>
  readonly accessToken: string
  readonly expiresAtMillis: number
}

type Tokens = ReadonlyArray<ManagedRelayCachedAccessToken>

interface ManagedRelayAccessTokenStore {
  readonly load: Effect.Effect<Tokens>
  readonly save: (tokens: Tokens) => Effect.Effect<void>
  readonly clear: Effect.Effect<void>
}

export interface ManagedRelayClientOptions {
  readonly relayUrl: string
  readonly clientId: RelayPublicClientId
  /** Keeps access tokens for the next start. Without this store, they last as long as the client. */
  readonly accessTokenStore?: ManagedRelayAccessTokenStore
}

/** The token of the user's cloud sign-in. */
interface Signed {
  readonly clerkToken: string
}
interface Scoped extends Signed {
  readonly scopes: ReadonlyArray<RelayDpopAccessTokenScope>
  readonly environmentId: EnvironmentId
}

type Answer<A> = Effect.Effect<A, ManagedRelayClientError>

/** The control plane of the relay, for clients that are signed in to the cloud. */
export class ManagedRelayClient extends Context.Service<
  ManagedRelayClient,
  {
    readonly relayUrl: string
    readonly listEnvironments: (input: Signed) => Answer<ReadonlyArray<RelayClientEnvironmentRecord>>
    readonly listDevices: (input: Signed) => Answer<ReadonlyArray<RelayClientDeviceRecord>>
    readonly createEnvironmentLinkChallenge: (
      input: Signed & { readonly payload: RelayEnvironmentLinkChallengeRequest }
    ) => Answer<RelayEnvironmentLinkChallengeResponse>
    readonly linkEnvironment: (
      input: Signed & { readonly payload: RelayEnvironmentLinkRequest }
    ) => Answer<RelayEnvironmentLinkResponse>
    readonly unlinkEnvironment: (
      input: Signed & { readonly environmentId: EnvironmentId }
    ) => Answer<RelayOkResponse>
    readonly getEnvironmentStatus: (input: Scoped) => Answer<RelayEnvironmentStatusResponse>
    readonly connectEnvironment: (
      input: Scoped & { readonly deviceId?: string }
    ) => Answer<RelayEnvironmentConnectResponse>
    readonly registerDevice: (
      input: Signed & { readonly payload: RelayDeviceRegistrationRequest }
    ) => Answer<RelayOkResponse>
    readonly unregisterDevice: (input: Signed & { readonly deviceId: string }) => Answer<RelayOkResponse>
    readonly registerLiveActivity: (
      input: Signed & { readonly payload: RelayLiveActivityRegistrationRequest }
    ) => Answer<RelayOkResponse>
    readonly getAgentActivitySnapshot: (input: Signed) => Answer<RelayAgentActivitySnapshotResponse>
    /** To be called at a sign-out, so that no earlier token is used again. */
    readonly resetTokenCache: Effect.Effect<void>
  }
>()("@quarnix/client-runtime/relay/managedRelay/ManagedRelayClient") {}

const isProtectedError = Schema.is(RelayProtectedError)

const requestFailed = (request: RelayRequest) => (cause: unknown) =>
  new ManagedRelayRequestFailedError({
    action: RELAY_REQUESTS[request][0],
    transportFailed: HttpClientError.isHttpClientError(cause) && cause.reason._tag === "TransportError",
    cause,
    ...(isProtectedError(cause) && { relayError: cause, traceId: cause.traceId })
  })

const timeoutRelayRequest =
  (request: RelayRequest) =>
  <A, E, R>(call: Effect.Effect<A, E, R>) =>
    Effect.timeoutOrElse(call, {
      duration: MANAGED_RELAY_REQUEST_TIMEOUT_MS,
      orElse: () =>
        Effect.flatMap(Effect.option(Effect.currentSpan), (span) =>
          Effect.fail(
            new ManagedRelayRequestTimeoutError({
              activity: RELAY_REQUESTS[request][1],
              timeoutMs: MANAGED_RELAY_REQUEST_TIMEOUT_MS,
              traceId: Option.match(span, { onNone: () => null, onSome: ({ traceId }) => traceId })
            })
          )
        )
    })

const send = <A, E, R>(request: RelayRequest, call: Effect.Effect<A, E, R>) =>
  call.pipe(Effect.mapError(requestFailed(request)), timeoutRelayRequest(request))

const traced =
  (name: string, environmentId?: EnvironmentId) =>
  <A, E, R>(operation: Effect.Effect<A, E, R>) =>
    withRelayClientTracing(
      Effect.withSpan(operation, `clientRuntime.managedRelay.${name}`, {
        attributes: environmentId === undefined ? {} : { "environment.id": environmentId }
      })
    )

/** Takes the place of the client if the relay's address is not valid: every call fails, and nothing is sent. */
const disabledManagedRelayClient = (relayUrl: string): ManagedRelayClient["Service"] => {
  const refuse = () => Effect.fail(new ManagedRelayUrlInvalidError({ relayUrl }))
  return {
    relayUrl,
    listEnvironments: refuse,
    listDevices: refuse,
    createEnvironmentLinkChallenge: refuse,
    linkEnvironment: refuse,
    unlinkEnvironment: refuse,
    getEnvironmentStatus: refuse,
    connectEnvironment: refuse,
    registerDevice: refuse,
    unregisterDevice: refuse,
    registerLiveActivity: refuse,
    getAgentActivitySnapshot: refuse,
    resetTokenCache: Effect.void
  }
}

const accountIdOf = (clerkToken: string): string | undefined => {
  try {
    const { sub } = decodeRelayJwt(clerkToken)
    return typeof sub === "string" && sub !== "" ? sub : undefined
  } catch {
    return undefined
  }
}

interface Authorized {
  readonly accessToken: string
  readonly thumbprint: string
  readonly headers: { readonly authorization: string; readonly dpop: string }
}

export const make = Effect.fn("ManagedRelayClient.make")(function* (options: ManagedRelayClientOptions) {
  const { accessTokenStore: store, clientId } = options
  const relayUrl = normalizeSecureRelayUrl(options.relayUrl)
  if (relayUrl === null) return disabledManagedRelayClient(options.relayUrl)

  const signer = yield* ManagedRelayDpopSigner
  const client = yield* HttpApiClient.make(RelayApi, { baseUrl: relayUrl })
  const urls = HttpApiClient.urlBuilder(RelayApi, { baseUrl: relayUrl })
  const saved = store === undefined ? [] : yield* store.load
  const tokens = yield* SynchronizedRef.make<Tokens>(saved.filter((token) => token.clientId === clientId))
  const save = (list: Tokens) => store?.save(list) ?? Effect.void

  const annotateScopes = (scopes: ReadonlyArray<RelayDpopAccessTokenScope>) =>
    Effect.annotateCurrentSpan({ "relay.client_id": clientId, "relay.scopes": scopes.join(" ") })

  const exchange = Effect.fn("clientRuntime.managedRelay.exchangeAccessToken")(function* (
    clerkToken: string,
    scopes: ReadonlyArray<RelayDpopAccessTokenScope>
  ) {
    yield* annotateScopes(scopes)
    const target = { method: "POST", url: urls.token.exchangeDpopAccessToken() }
    const dpop = yield* signer
      .createProof(target)
      .pipe(Effect.mapError((cause) => new ManagedRelayTokenProofCreationError({ ...target, cause })))
    const answer = yield* send(
      "exchangeAccessToken",
      client.token.exchangeDpopAccessToken({
        headers: { dpop },
        payload: {
          grant_type: RelayDpopTokenExchangeGrantType,
          subject_token: clerkToken,
          subject_token_type: RelayJwtSubjectTokenType,
          requested_token_type: RelayAccessTokenType,
          resource: relayUrl,
          scope: encodeOAuthScope(scopes),
          client_id: clientId
        }
      })
    )
    if (!oauthScopeSetEquals(answer.scope, scopes)) {
      return yield* new ManagedRelayAccessTokenScopesUnexpectedError({
        requestedScopes: scopes,
        grantedScope: answer.scope
      })
    }
    return answer
  })

  const obtainAccessToken = Effect.fn("clientRuntime.managedRelay.obtainAccessToken")(function* (
    clerkToken: string,
    scopes: ReadonlyArray<RelayDpopAccessTokenScope>,
    thumbprint: string
  ) {
    yield* annotateScopes(scopes)
    const accountId = accountIdOf(clerkToken)
    // Without an account id, a kept token could end up with another account.
    if (accountId === undefined) {
      yield* Effect.annotateCurrentSpan({
        "relay.token_cache.result": "bypass",
        "relay.token_cache.bypass_reason": "invalid_subject_token"
      })
      return (yield* exchange(clerkToken, scopes)).access_token
    }
    const annotateCache = (result: "hit" | "miss") =>
      Effect.annotateCurrentSpan("relay.token_cache.result", result)
    const isFresh = (now: number) => (token: ManagedRelayCachedAccessToken) =>
      token.expiresAtMillis > now + EXPIRY_MARGIN_MS
    const find = (list: Tokens, now: number) =>
      list.find(
        (token) =>
          token.accountId === accountId &&
          token.relayUrl === relayUrl &&
          token.thumbprint === thumbprint &&
          isFresh(now)(token) &&
          scopes.every((scope) => token.scopes.includes(scope))
      )
    const known = find(yield* SynchronizedRef.get(tokens), yield* Clock.currentTimeMillis)
    if (known !== undefined) {
      yield* annotateCache("hit")
      return known.accessToken
    }
    // One exchange at a time. A call that waited for the same token finds it in the list.
    return yield* SynchronizedRef.modifyEffect(tokens, (list) =>
      Effect.gen(function* () {
        const now = yield* Clock.currentTimeMillis
        const fresh = list.filter(isFresh(now))
        const obtained = find(fresh, now)
        yield* annotateCache(obtained === undefined ? "miss" : "hit")
        if (obtained !== undefined) return [obtained.accessToken, fresh] as const
        const { access_token: accessToken, expires_in } = yield* exchange(clerkToken, scopes)
        const expiresAtMillis = now + expires_in * 1000
        const next = [
          ...fresh,
          { accountId, clientId, relayUrl, thumbprint, scopes, accessToken, expiresAtMillis }
        ]
        yield* save(next)
        return [accessToken, next] as const
      })
    )
  })

  const authorize = Effect.fn("clientRuntime.managedRelay.authorize")(function* (
    clerkToken: string,
    scopes: ReadonlyArray<RelayDpopAccessTokenScope>,
    target: { readonly method: string; readonly url: string }
  ) {
    yield* annotateScopes(scopes)
    yield* Effect.annotateCurrentSpan({ "http.request.method": target.method, "url.full": target.url })
    const thumbprint = yield* signer.thumbprint
    const accessToken = yield* obtainAccessToken(clerkToken, scopes, thumbprint)
    const dpop = yield* signer
      .createProof({ ...target, accessToken })
      .pipe(Effect.mapError((cause) => new ManagedRelayRequestProofCreationError({ ...target, cause })))
    const authorized: Authorized = {
      accessToken,
      thumbprint,
      headers: { authorization: `DPoP ${accessToken}`, dpop }
    }
    return authorized
  })

  /** Removes a token from the list. False if it was not there. */
  const forget = (accessToken: string) =>
    SynchronizedRef.modifyEffect(tokens, (list) => {
      const others = list.filter((token) => token.accessToken !== accessToken)
      return others.length === list.length
        ? Effect.succeed([false, list] as const)
        : Effect.as(save(others), [true, others] as const)
    })

  /** A token that the relay refuses is renewed, once. */
  const withToken = <A, E, R>(
    request: RelayRequest,
    { clerkToken, scopes }: Pick<Scoped, "clerkToken" | "scopes">,
    target: { readonly method: string; readonly url: string },
    call: (authorized: Authorized) => Effect.Effect<A, E, R>
  ) => {
    const attempt = (isFirst: boolean): Effect.Effect<A, ManagedRelayClientError, R> =>
      Effect.gen(function* () {
        const authorized = yield* authorize(clerkToken, scopes, target)
        return yield* Effect.catch(send(request, call(authorized)), (error) =>
          Effect.gen(function* () {
            const relayError = error._tag === "ManagedRelayRequestFailedError" ? error.relayError : undefined
            const isRefused =
              relayError?._tag === "RelayAuthInvalidError" && relayError.reason === "invalid_bearer"
            if (!isRefused) return yield* Effect.fail(error)
            const wasKept = yield* forget(authorized.accessToken)
            yield* Effect.annotateCurrentSpan({
              "relay.token_cache.invalidated": wasKept,
              "relay.token_cache.invalidation_reason": "invalid_bearer",
              "relay.token_cache.retry_after_invalidation": isFirst
            })
            if (!isFirst) return yield* Effect.fail(error)
            if (wasKept) {
              yield* Effect.logWarning("Relay rejected a cached DPoP access token; refreshing it once.")
            }
            return yield* attempt(false)
          })
        )
      })
    return attempt(true)
  }

  const bearer = ({ clerkToken }: Signed) => ({ authorization: `Bearer ${clerkToken}` })
  const registering = ({ clerkToken }: Signed) => ({
    clerkToken,
    scopes: [RelayMobileRegistrationScope] as const
  })

  return ManagedRelayClient.of({
    relayUrl,
    listEnvironments: (input) =>
      send("listEnvironments", client.client.listEnvironments({ headers: bearer(input) })).pipe(
        Effect.map(({ environments }) => environments),
        traced("listEnvironments")
      ),
    listDevices: (input) =>
      send("listDevices", client.client.listDevicesV2({ headers: bearer(input) })).pipe(
        Effect.map(({ devices }) => devices),
        traced("listDevices")
      ),
    createEnvironmentLinkChallenge: ({ payload, ...input }) =>
      send(
        "createEnvironmentLinkChallenge",
        client.client.createEnvironmentLinkChallenge({ headers: bearer(input), payload })
      ).pipe(traced("createEnvironmentLinkChallenge")),
    linkEnvironment: ({ payload, ...input }) =>
      send("linkEnvironment", client.client.linkEnvironment({ headers: bearer(input), payload })).pipe(
        traced("linkEnvironment")
      ),
    unlinkEnvironment: ({ environmentId, ...input }) =>
      send(
        "unlinkEnvironment",
        client.client.unlinkEnvironment({ headers: bearer(input), params: { environmentId } })
      ).pipe(traced("unlinkEnvironment")),
    getEnvironmentStatus: (input) => {
      const params = { environmentId: input.environmentId }
      const target = { method: "POST", url: urls.dpopClient.getEnvironmentStatus({ params }) }
      return withToken("getEnvironmentStatus", input, target, ({ headers }) =>
        client.dpopClient.getEnvironmentStatus({ headers, params })
      ).pipe(traced("getEnvironmentStatus", input.environmentId))
    },
    connectEnvironment: ({ deviceId, ...input }) => {
      const params = { environmentId: input.environmentId }
      const target = { method: "POST", url: urls.dpopClient.connectEnvironment({ params }) }
      return withToken("connectEnvironment", input, target, ({ headers, thumbprint }) =>
        client.dpopClient.connectEnvironment({
          headers,
          params,
          payload: { ...(deviceId && { deviceId }), clientKeyThumbprint: thumbprint }
        })
      ).pipe(traced("connectEnvironment", input.environmentId))
    },
    registerDevice: ({ payload, ...input }) => {
      const target = { method: "POST", url: urls.mobile.registerDevice() }
      return withToken("registerDevice", registering(input), target, ({ headers }) =>
        client.mobile.registerDevice({ headers, payload })
      ).pipe(traced("registerDevice"))
    },
    unregisterDevice: ({ deviceId, ...input }) => {
      const params = { deviceId }
      const target = { method: "DELETE", url: urls.mobile.unregisterDevice({ params }) }
      return withToken("unregisterDevice", registering(input), target, ({ headers }) =>
        client.mobile.unregisterDevice({ headers, params })
      ).pipe(traced("unregisterDevice"))
    },
    registerLiveActivity: ({ payload, ...input }) => {
      const target = { method: "POST", url: urls.mobile.registerLiveActivity() }
      return withToken("registerLiveActivity", registering(input), target, ({ headers }) =>
        client.mobile.registerLiveActivity({ headers, payload })
      ).pipe(traced("registerLiveActivity"))
    },
    getAgentActivitySnapshot: (input) => {
      const target = { method: "GET", url: urls.mobile.getAgentActivitySnapshot() }
      return withToken("getAgentActivitySnapshot", registering(input), target, ({ headers }) =>
        client.mobile.getAgentActivitySnapshot({ headers })
      ).pipe(traced("getAgentActivitySnapshot"))
    },
    resetTokenCache: SynchronizedRef.set(tokens, []).pipe(
      Effect.andThen(store?.clear ?? Effect.void),
      traced("resetTokenCache")
    )
  })
})

export const layer = (options: ManagedRelayClientOptions) => Layer.effect(ManagedRelayClient, make(options))
