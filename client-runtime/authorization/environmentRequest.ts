import { EnvironmentHttpCommonError } from "@quarnix/contracts/environment/environmentHttpErrors"
import { OpaqueFailure } from "@quarnix/contracts/schema"
import { withoutUrlSecrets } from "@quarnix/shared/withoutUrlSecrets"
import * as Effect from "effect/Effect"
import * as HttpClientError from "effect/http/HttpClientError"
import * as Schema from "effect/Schema"

// Failures on the way to a computer and back. Errors that the computer itself answers with have classes of their own.

export class RemoteEnvironmentAuthTimeoutError extends Schema.TaggedError<RemoteEnvironmentAuthTimeoutError>()(
  "RemoteEnvironmentAuthTimeoutError",
  { message: Schema.String, requestUrl: Schema.String, timeoutMs: Schema.Number }
) {
  static after = (requestUrl: string, timeoutMs: number) =>
    new RemoteEnvironmentAuthTimeoutError({
      message: `Remote environment endpoint ${withoutUrlSecrets(requestUrl)} timed out after ${timeoutMs}ms.`,
      requestUrl,
      timeoutMs
    })
}

export class RemoteEnvironmentAuthFetchError extends Schema.TaggedError<RemoteEnvironmentAuthFetchError>()(
  "RemoteEnvironmentAuthFetchError",
  { message: Schema.String, cause: OpaqueFailure }
) {}

export class RemoteEnvironmentAuthInvalidJsonError extends Schema.TaggedError<RemoteEnvironmentAuthInvalidJsonError>()(
  "RemoteEnvironmentAuthInvalidJsonError",
  { message: Schema.String, cause: OpaqueFailure }
) {}

export class RemoteEnvironmentAuthUndeclaredStatusError extends Schema.TaggedError<RemoteEnvironmentAuthUndeclaredStatusError>()(
  "RemoteEnvironmentAuthUndeclaredStatusError",
  { message: Schema.String, requestUrl: Schema.String, status: Schema.Number }
) {
  static from = (requestUrl: string, status: number) =>
    new RemoteEnvironmentAuthUndeclaredStatusError({
      message: `Remote environment endpoint ${withoutUrlSecrets(requestUrl)} returned undeclared status ${status}.`,
      requestUrl,
      status
    })
}

export type EnvironmentRequestFailure =
  | RemoteEnvironmentAuthTimeoutError
  | RemoteEnvironmentAuthFetchError
  | RemoteEnvironmentAuthInvalidJsonError
  | RemoteEnvironmentAuthUndeclaredStatusError

/** Loads the typed client with the first request: it is large, and no screen waits for it. */
export const makeEnvironmentHttpApiClient = (httpBaseUrl: string) =>
  Effect.flatMap(
    Effect.promise(() => import("./environmentHttpClient.ts")),
    ({ makeClient }) => makeClient(httpBaseUrl)
  )

const isCodedError = Schema.is(EnvironmentHttpCommonError)

const describe = (cause: unknown) =>
  withoutUrlSecrets(cause instanceof Error ? `${cause.name}: ${cause.message}` : String(cause))

const sortFailure = (
  requestUrl: string,
  failure: unknown
): EnvironmentHttpCommonError | EnvironmentRequestFailure => {
  const address = withoutUrlSecrets(requestUrl)
  if (failure instanceof RemoteEnvironmentAuthTimeoutError || isCodedError(failure)) return failure
  const unreadable = () =>
    new RemoteEnvironmentAuthInvalidJsonError({
      message: `Remote environment endpoint returned an invalid response from ${address}.`,
      cause: failure
    })
  if (Schema.isSchemaError(failure)) return unreadable()
  const response = HttpClientError.isHttpClientError(failure) ? failure.response : undefined
  if (response === undefined) {
    return new RemoteEnvironmentAuthFetchError({
      message: `Failed to fetch remote environment endpoint ${address} (${describe(failure)}).`,
      cause: failure
    })
  }
  return response.status < 200 || response.status >= 300
    ? RemoteEnvironmentAuthUndeclaredStatusError.from(requestUrl, response.status)
    : unreadable()
}

/** Runs one request of the typed client. `requestUrl` only names it in failures. */
export const executeEnvironmentHttpRequest = <A, E, R>(
  requestUrl: string,
  timeoutMs: number,
  request: Effect.Effect<A, E, R>
): Effect.Effect<A, EnvironmentHttpCommonError | EnvironmentRequestFailure, R> =>
  request.pipe(
    Effect.timeoutOrElse({
      duration: timeoutMs,
      orElse: () => Effect.fail(RemoteEnvironmentAuthTimeoutError.after(requestUrl, timeoutMs))
    }),
    Effect.mapError((failure) => sortFailure(requestUrl, failure))
  )
