import { remoteHttpClientLayer } from "@quarnix/client-runtime/authorization/remoteHttpClient"
import {
  type AccountDevice,
  AccountDeviceList,
  AccountProfile,
  AccountTokenResponse,
  RequestCodeResponse
} from "@quarnix/contracts/account/accountService"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import type { HttpClientError } from "effect/http/HttpClientError"
import * as HttpClientRequest from "effect/http/HttpClientRequest"
import type { HttpClientResponse } from "effect/http/HttpClientResponse"
import type * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import { serviceOrigin } from "../platform/device/serviceOrigin"
import {
  type AccountOperation,
  AccountServiceError,
  errorFromResponse,
  fallbackMessage,
  isAccountAuthFailure,
  NO_NETWORK
} from "./accountErrors"

/** Where the account service, the AI service and the mailbox answer. */
export const ACCOUNT_SERVICE_ORIGIN = serviceOrigin

/** Limits a whole request, up to the last byte of the answer. */
const TIME_LIMIT_MS = 10_000

/** Called when a service refuses a token, with a message for the user. By then, another token may be in use. */
type AccountAuthFailureHandler = (message: string, token: string) => void

let authFailureHandler: AccountAuthFailureHandler | undefined

/** There is one handler; a new one takes the place of the last. */
export const setAccountAuthFailureHandler = (handler: AccountAuthFailureHandler): void => {
  authFailureHandler = handler
}

/** To be called when a service has refused a request with the session's token. */
export const notifyAccountAuthFailure: AccountAuthFailureHandler = (message, token) =>
  authFailureHandler?.(message, token)

const jsonOf = (response: HttpClientResponse): Effect.Effect<unknown> =>
  Effect.orElseSucceed(response.json, () => null)

const refusal = Effect.fnUntraced(function* (
  operation: AccountOperation,
  response: HttpClientResponse,
  onAuthFailure: (message: string) => void
) {
  const error = errorFromResponse(operation, response.status, yield* jsonOf(response))
  if (error.status === 401 || isAccountAuthFailure(error.code)) onAuthFailure(error.message)
  return yield* error
})

const succeeded = ({ status }: HttpClientResponse) => status >= 200 && status < 300

/** The answer's value, or why there is none. `onAuthFailure` is for requests that a token was sent with. */
const decodeSuccess = Effect.fnUntraced(function* <A>(
  operation: AccountOperation,
  response: HttpClientResponse,
  schema: Schema.ConstraintDecoder<A>,
  onAuthFailure: (message: string) => void = () => undefined
) {
  if (!succeeded(response)) return yield* refusal(operation, response, onAuthFailure)
  return yield* Schema.decodeUnknownEffect(schema)(yield* jsonOf(response)).pipe(
    Effect.mapError(
      (cause) =>
        new AccountServiceError({
          code: "invalid_response",
          status: response.status,
          message: fallbackMessage(operation),
          // The cause names the members that were wrong, but not their values.
          cause
        })
    )
  )
})

/** The error of the HTTP client holds the whole request, password and token included; only its reason is kept. */
const unreachable = ({ reason }: HttpClientError) =>
  new AccountServiceError({
    code: "network_error",
    status: 0,
    message: NO_NETWORK,
    cause: "cause" in reason ? reason.cause : reason._tag
  })

const timedOut = Effect.suspend(
  () => new AccountServiceError({ code: "timeout", status: 0, message: NO_NETWORK })
)

/** Every operation fails with an `AccountServiceError` and nothing else, and is never repeated by itself. */
export const makeAccountClient = (
  httpClient: Layer.Layer<HttpClient.HttpClient> = remoteHttpClientLayer((...request) => fetch(...request)),
  onAuthFailure: AccountAuthFailureHandler = notifyAccountAuthFailure
) => {
  const exchange = <A>(
    request: HttpClientRequest.HttpClientRequest,
    judge: (response: HttpClientResponse) => Effect.Effect<A, AccountServiceError>
  ): Effect.Effect<A, AccountServiceError> =>
    HttpClient.execute(request).pipe(
      Effect.mapError(unreachable),
      Effect.flatMap(judge),
      Effect.timeoutOrElse({ duration: TIME_LIMIT_MS, orElse: () => timedOut }),
      Effect.provide(httpClient)
    )

  const post = <A>(
    operation: AccountOperation,
    path: string,
    body: object,
    schema: Schema.ConstraintDecoder<A>
  ) =>
    exchange(
      HttpClientRequest.post(ACCOUNT_SERVICE_ORIGIN + path).pipe(HttpClientRequest.bodyJsonUnsafe(body)),
      (response) => decodeSuccess(operation, response, schema)
    )

  const read = <A>(
    operation: AccountOperation,
    path: string,
    token: string,
    schema: Schema.ConstraintDecoder<A>
  ) =>
    exchange(
      HttpClientRequest.get(ACCOUNT_SERVICE_ORIGIN + path).pipe(HttpClientRequest.bearerToken(token)),
      (response) => decodeSuccess(operation, response, schema, (message) => onAuthFailure(message, token))
    )

  return {
    requestCode: (phone: string, inviteCode?: string) =>
      post(
        "requestCode",
        "/auth/request-code",
        { phone, ...(inviteCode !== undefined && { inviteCode }) },
        RequestCodeResponse
      ),
    verify: (phone: string, code: string, device: AccountDevice) =>
      post("verify", "/auth/verify", { phone, code, device }, AccountTokenResponse),
    passwordLogin: (phone: string, password: string, device: AccountDevice) =>
      post("password", "/auth/password", { phone, password, device }, AccountTokenResponse),
    resetPassword: (phone: string, code: string, password: string, device: AccountDevice) =>
      post("reset", "/auth/reset", { phone, code, password, device }, AccountTokenResponse),
    exchange: (code: string, device: AccountDevice) =>
      post("exchange", "/auth/exchange", { code, device }, AccountTokenResponse),
    logout: (token: string) =>
      exchange(
        HttpClientRequest.post(`${ACCOUNT_SERVICE_ORIGIN}/auth/logout`).pipe(
          HttpClientRequest.bearerToken(token)
        ),
        (response) =>
          succeeded(response)
            ? Effect.void
            : refusal("logout", response, (message) => onAuthFailure(message, token))
      ),
    devices: (token: string) =>
      Effect.map(read("devices", "/auth/devices", token, AccountDeviceList), ({ devices }) => devices),
    profile: (token: string) => read("profile", "/v1/profile", token, AccountProfile)
  }
}

export type AccountClient = ReturnType<typeof makeAccountClient>

export const accountClient: AccountClient = makeAccountClient()
