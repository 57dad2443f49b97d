import type { AccountUser } from "@quarnix/contracts/account/accountService"
import * as Effect from "effect/Effect"
import type { Headers } from "effect/http/Headers"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Schema from "effect/Schema"
import { bearerToken } from "../http/bearerToken.ts"
import { AccountRefusal } from "./accountRefusal.ts"
import type { Accounts } from "./accounts.ts"

/** What somebody who is signed in asks of a service. */
export interface SignedInRequest {
  readonly user: AccountUser
  readonly token: string
  readonly headers: Headers
  readonly query: URLSearchParams
  readonly body: ArrayBuffer
  /** The body as JSON. */
  readonly read: <A>(schema: Schema.ConstraintDecoder<A>) => A
}

/** An error that knows its own answer. */
interface Refusal extends Error {
  readonly status: number
  readonly body: unknown
}

const isRefusal = (error: unknown): error is Refusal =>
  error instanceof Error && "status" in error && "body" in error

/**
 * Makes the routes of a service that answers only whoever is signed in. What `answer` returns is sent as JSON, unless it
 * is a response. It may throw a refusal; any other error means that the request could not be read.
 */
export const signedInRoutes =
  (accounts: Accounts) =>
  (method: "GET" | "POST", path: `/${string}`, answer: (asked: SignedInRequest) => unknown) =>
    HttpRouter.route(
      method,
      path,
      Effect.gen(function* () {
        const { arrayBuffer, headers, url } = yield* HttpServerRequest.HttpServerRequest
        const body = yield* Effect.orElseSucceed(arrayBuffer, () => new ArrayBuffer())
        const answered = yield* Effect.tryPromise({
          try: async () => {
            const token = bearerToken(headers)
            return answer({
              user: accounts.signedIn(token),
              token,
              headers,
              query: new URL(url, "http://service").searchParams,
              body,
              read: (schema) => Schema.decodeUnknownSync(schema)(JSON.parse(new TextDecoder().decode(body)))
            })
          },
          catch: (error): Refusal =>
            isRefusal(error) ? error : new AccountRefusal({ code: "request_invalid" })
        })
        return HttpServerResponse.isHttpServerResponse(answered)
          ? answered
          : HttpServerResponse.jsonUnsafe(answered)
      }).pipe(
        Effect.catch(({ body, status }) => Effect.succeed(HttpServerResponse.jsonUnsafe(body, { status })))
      )
    )
