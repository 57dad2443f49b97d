import {
  type EnvironmentAuthInvalidError,
  type EnvironmentHttpCommonError
} from "@quarnix/contracts/environment/environmentHttpErrors"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import type * as HttpClient from "effect/http/HttpClient"
import * as Option from "effect/Option"
import { ManagedRelayDpopSigner } from "../authorization/dpopSigner.ts"
import {
  type EnvironmentRequestFailure,
  executeEnvironmentHttpRequest,
  makeEnvironmentHttpApiClient,
  RemoteEnvironmentAuthFetchError,
  RemoteEnvironmentAuthTimeoutError
} from "../authorization/environmentRequest.ts"
import { RemoteEnvironmentAuthorization } from "../authorization/remoteEnvironmentAuthorization.ts"
import type { HttpAuthorization, PreparedConnection } from "../connection/preparedConnection.ts"
import { relayedComputer } from "../relay/relaySocketUrl.ts"

/** Short, because most of what is asked for over HTTP also comes over the socket. */
const TIMEOUT_MS = 6_000

/** Whether a connection goes over the relay. That carries only the socket, so the computer can't be asked over HTTP. */
export const runsThroughRelay = (prepared: PreparedConnection): boolean =>
  relayedComputer(prepared.socketUrl) !== null

/** What requests may need to prove who sends them. Either may be missing. */
export interface EnvironmentHttpAuthority {
  readonly signer?: Pick<ManagedRelayDpopSigner["Service"], "createProof"> | undefined
  readonly remoteAuthorization?: RemoteEnvironmentAuthorization["Service"] | undefined
}

export const environmentHttpAuthority: Effect.Effect<EnvironmentHttpAuthority> = Effect.gen(function* () {
  return {
    signer: Option.getOrUndefined(yield* Effect.serviceOption(ManagedRelayDpopSigner)),
    remoteAuthorization: Option.getOrUndefined(yield* Effect.serviceOption(RemoteEnvironmentAuthorization))
  }
})

type EnvironmentHttpClient = Effect.Success<ReturnType<typeof makeEnvironmentHttpApiClient>>

interface CredentialHeaders {
  readonly authorization?: string
  readonly dpop?: string
}

/** Which computer is asked, and as whom. */
export interface EnvironmentHttpAccess extends EnvironmentHttpAuthority {
  readonly prepared: PreparedConnection
}

interface EnvironmentHttpRequest<A, E, R> extends EnvironmentHttpAccess {
  readonly method: string
  /** Gives the address of the request. The computer's own address can change when a token is renewed. */
  readonly url: (httpBaseUrl: string) => string
  readonly request: (call: {
    readonly client: EnvironmentHttpClient
    readonly headers: CredentialHeaders
  }) => Effect.Effect<A, E, R>
  /** Whether an answer says by its content that the token was refused. */
  readonly isUnauthorizedResponse?: (answer: A) => boolean
}

type EnvironmentHttpFailure = EnvironmentHttpCommonError | EnvironmentRequestFailure

const authorizationFailure = (message: string) => (cause: unknown) =>
  new RemoteEnvironmentAuthFetchError({ message, cause })

const isRejectedToken = (error: EnvironmentHttpFailure): error is EnvironmentAuthInvalidError =>
  error._tag === "EnvironmentAuthInvalidError" && error.reason === "invalid_credential"

/** One request with the credential of the connection. Only a DPoP token is renewed, and only once. */
export const executeAuthenticatedEnvironmentHttpRequest = Effect.fn(
  "clientRuntime.state.executeAuthenticatedEnvironmentHttpRequest"
)(function* <A, E, R>(
  input: EnvironmentHttpRequest<A, E, R>
): Effect.fn.Return<A, EnvironmentHttpFailure, R | HttpClient.HttpClient> {
  const { isUnauthorizedResponse, method, prepared } = input
  let httpBaseUrl = prepared.httpBaseUrl

  const authorize = Effect.fnUntraced(function* (rejectedAccessToken: string | undefined) {
    if (prepared.httpAuthorization?._tag !== "Dpop") return prepared.httpAuthorization
    if (input.remoteAuthorization === undefined) {
      return yield* authorizationFailure(
        "No relay authorization service is available for the environment request."
      )(prepared.target._tag)
    }
    const access = yield* input.remoteAuthorization
      .authorizeDpopHttp({
        expectedEnvironmentId: prepared.environmentId,
        ...(rejectedAccessToken !== undefined && { rejectedAccessToken })
      })
      .pipe(Effect.mapError(authorizationFailure("Could not authorize the environment request.")))
    httpBaseUrl = access.httpBaseUrl
    return access.httpAuthorization
  })

  const credentialHeaders = Effect.fnUntraced(function* (
    authorization: HttpAuthorization | null,
    url: string
  ): Effect.fn.Return<CredentialHeaders, RemoteEnvironmentAuthFetchError> {
    if (authorization === null) return {}
    if (authorization._tag === "Bearer") return { authorization: `Bearer ${authorization.token}` }
    const { accessToken } = authorization
    if (input.signer === undefined) {
      return yield* authorizationFailure("No DPoP signer is available to authorize the environment request.")(
        authorization._tag
      )
    }
    const dpop = yield* input.signer
      .createProof({ method, url, accessToken })
      .pipe(
        Effect.mapError(authorizationFailure("Could not create the environment request authorization proof."))
      )
    return { authorization: `DPoP ${accessToken}`, dpop }
  })

  const attempt = (
    rejectedAccessToken?: string
  ): Effect.Effect<A, EnvironmentHttpFailure, R | HttpClient.HttpClient> =>
    Effect.gen(function* () {
      const authorization = yield* authorize(rejectedAccessToken)
      const url = input.url(httpBaseUrl)
      const client = yield* makeEnvironmentHttpApiClient(httpBaseUrl)
      const headers = yield* credentialHeaders(authorization, url)
      const call = executeEnvironmentHttpRequest(url, TIMEOUT_MS, input.request({ client, headers }))
      if (authorization === null) {
        return yield* Effect.provideService(call, FetchHttpClient.RequestInit, { credentials: "include" })
      }
      if (authorization._tag === "Bearer") return yield* call

      const first = rejectedAccessToken === undefined
      const answer = yield* Effect.result(call)
      if (answer._tag === "Failure") {
        return yield* first && isRejectedToken(answer.failure)
          ? attempt(authorization.accessToken)
          : Effect.fail(answer.failure)
      }
      if (isUnauthorizedResponse?.(answer.success) !== true) return answer.success
      return yield* first
        ? attempt(authorization.accessToken)
        : authorizationFailure("The environment rejected the renewed session authorization.")(answer.success)
    })

  // One limit for all of it, also when a token is renewed and the request made again.
  return yield* attempt().pipe(
    Effect.timeoutOrElse({
      duration: TIMEOUT_MS,
      orElse: () => Effect.fail(RemoteEnvironmentAuthTimeoutError.after(input.url(httpBaseUrl), TIMEOUT_MS))
    })
  )
})

/** A snapshot that the subscription will bring anyway: whatever goes wrong, there is just none. */
export const optionalSnapshot = <A, E, R>(
  prepared: PreparedConnection,
  fetch: Effect.Effect<A, E, R>,
  onFailure: (cause: Cause.Cause<E>) => Effect.Effect<void>
): Effect.Effect<Option.Option<A>, never, R> =>
  Effect.suspend(() => (runsThroughRelay(prepared) ? Effect.succeedNone : Effect.asSome(fetch))).pipe(
    Effect.catchCause((cause) =>
      Cause.hasInterruptsOnly(cause) ? Effect.interrupt : Effect.as(onFailure(cause), Option.none())
    )
  )
