import * as DateTime from "effect/DateTime"
import * as Effect from "effect/Effect"
import * as HttpApi from "effect/http-api/HttpApi"
import * as HttpApiBuilder from "effect/http-api/HttpApiBuilder"
import * as HttpApiClient from "effect/http-api/HttpApiClient"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServer from "effect/http/HttpServer"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as Layer from "effect/Layer"
import * as Result from "effect/Result"
import { afterAll, beforeEach, expect, it } from "vitest"
import { AuthSessionId, ThreadId } from "../identifiers.ts"
import {
  AuthAccessTokenType,
  AuthEnvironmentBootstrapTokenType,
  AuthStandardClientScopes,
  AuthTokenExchangeGrantType
} from "./authorization.ts"
import { EnvironmentAuthHttpApi } from "./environmentAuthHttp.ts"
import {
  EnvironmentCloudEndpointUnavailableError,
  EnvironmentConnectHttpApi
} from "./environmentConnectHttp.ts"
import { EnvironmentAuthenticatedAuth, EnvironmentAuthenticatedPrincipal } from "./environmentHttpAuth.ts"
import { EnvironmentAuthInvalidError, EnvironmentResourceNotFoundError } from "./environmentHttpErrors.ts"
import { EnvironmentOrchestrationHttpApi } from "./environmentOrchestrationHttp.ts"

// One route of each kind, served by handlers that remember what reached them.
const api = HttpApi.make("environment").add(
  HttpApiGroup.make("routes").add(
    EnvironmentAuthHttpApi.endpoints.token,
    EnvironmentAuthHttpApi.endpoints.webSocketTicket,
    EnvironmentOrchestrationHttpApi.endpoints.threadSnapshot,
    EnvironmentConnectHttpApi.endpoints.relayConfig
  )
)

const traceId = "trace"
const expiresAt = DateTime.makeUnsafe("2026-05-01T08:00:00.000Z")
let reached: Array<unknown> = []

const routes = HttpApiBuilder.group(api, "routes", (handlers) =>
  handlers.handleAll({
    token: ({ payload }) => {
      reached.push(payload)
      return Effect.succeed({
        access_token: "t",
        issued_token_type: AuthAccessTokenType,
        token_type: "Bearer",
        expires_in: 0.5,
        scope: payload.scope ?? "none"
      } as const)
    },
    webSocketTicket: () =>
      Effect.map(EnvironmentAuthenticatedPrincipal, ({ subject }) => ({ ticket: subject, expiresAt })),
    threadSnapshot: ({ params, query }) => {
      reached.push({ ...params, ...query })
      return Effect.fail(new EnvironmentResourceNotFoundError({ reason: "thread_not_found", traceId }))
    },
    relayConfig: () =>
      Effect.fail(
        new EnvironmentCloudEndpointUnavailableError({ message: "隧道未启动", endpointRuntimeStatus: [null] })
      )
  })
)

const auth = Layer.succeed(
  EnvironmentAuthenticatedAuth,
  Effect.fnUntraced(function* (httpEffect) {
    const request = yield* HttpServerRequest.HttpServerRequest
    if (request.headers["authorization"] !== "Bearer t") {
      return yield* new EnvironmentAuthInvalidError({ reason: "missing_credential", traceId })
    }
    return yield* Effect.provideService(httpEffect, EnvironmentAuthenticatedPrincipal, {
      sessionId: AuthSessionId.make("s"),
      subject: "phone",
      scopes: AuthStandardClientScopes,
      method: "bearer-access-token"
    })
  })
)

const { handler, dispose } = HttpRouter.toWebHandler(
  HttpApiBuilder.layer(api).pipe(Layer.provide(routes), Layer.provide([auth, HttpServer.layerServices])),
  { disableLogger: true }
)
afterAll(dispose)
beforeEach(() => {
  reached = []
})

const origin = "http://computer.test"
const headers = { authorization: "Bearer t" }

type Client = HttpApiClient.ForApi<typeof api>["routes"]

const call = <A, E>(use: (client: Client) => Effect.Effect<A, E>) =>
  HttpApiClient.make(api, { baseUrl: origin }).pipe(
    Effect.flatMap((client) => use(client.routes)),
    Effect.provide(FetchHttpClient.layer),
    Effect.provideService(FetchHttpClient.Fetch, (input, init) => handler(new Request(input, init))),
    Effect.result,
    Effect.runPromise
  )

const failureOf = async <A, E>(use: (client: Client) => Effect.Effect<A, E>) => {
  const result = await call(use)
  return Result.isFailure(result) ? result.failure : undefined
}

it.each(["t-1", "案件 一/二", "a%2Fb", "?q=1#x", "..."])(
  "carries the thread %j as one segment of the path",
  async (id) => {
    const threadId = ThreadId.make(id)
    const failure = await failureOf((client) =>
      client.threadSnapshot({ params: { threadId }, query: { turnLimit: 20, beforeCursor: "c&d" }, headers })
    )
    expect(reached).toEqual([{ threadId, turnLimit: 20, beforeCursor: "c&d" }])
    expect(failure).toBeInstanceOf(EnvironmentResourceNotFoundError)
    expect(failure).toMatchObject({
      traceId,
      message: "The environment could not find what this request named (thread_not_found)."
    })
  }
)

it.each([".", "..", " .. ", "\ud800"])(
  "sends nothing for the thread %j, which would name another path",
  async (id) => {
    const failure = await failureOf((client) =>
      client.threadSnapshot({ params: { threadId: ThreadId.make(id) }, query: {}, headers })
    )
    expect(failure).toMatchObject({ _tag: "SchemaError" })
    expect(reached).toEqual([])
  }
)

it.each(["turnLimit=0", "turnLimit=1.5", "turnLimit=all", "beforeCursor=", "beforeCursor=%20"])(
  "refuses the window ?%s before any handler sees it",
  async (query) => {
    const response = await handler(new Request(`${origin}/api/orchestration/threads/t?${query}`, { headers }))
    expect([response.status, await response.text(), reached]).toEqual([400, "", []])
  }
)

const exchange = {
  grant_type: AuthTokenExchangeGrantType,
  subject_token: "pairing code",
  subject_token_type: AuthEnvironmentBootstrapTokenType,
  requested_token_type: AuthAccessTokenType,
  scope: AuthStandardClientScopes.join(" ")
} as const

it("exchanges a credential by form only", async () => {
  const result = await call((client) => client.token({ payload: exchange, headers: {} }))
  expect(reached).toEqual([exchange])
  expect(result).toMatchObject({ success: { expires_in: 0.5, scope: exchange.scope } })

  const asJson = await handler(
    new Request(`${origin}/oauth/token`, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(exchange)
    })
  )
  expect([asJson.status, reached.length]).toEqual([415, 1])
})

it("gives a ticket to a known caller, and a coded error to anyone else", async () => {
  expect(await call((client) => client.webSocketTicket({ headers }))).toMatchObject({
    success: { ticket: "phone", expiresAt }
  })
  const refused = await handler(new Request(`${origin}/api/auth/websocket-ticket`, { method: "POST" }))
  expect([refused.status, await refused.json()]).toEqual([
    401,
    { _tag: "EnvironmentAuthInvalidError", code: "auth_invalid", reason: "missing_credential", traceId }
  ])
})

it("reports why a public address cannot be brought up, in the words of the computer", async () => {
  const payload = {
    relayUrl: "",
    cloudUserId: "u",
    environmentCredential: "c",
    cloudMintPublicKey: "k",
    endpointRuntime: null
  }
  expect(await failureOf((client) => client.relayConfig({ payload, headers }))).toEqual(
    new EnvironmentCloudEndpointUnavailableError({ message: "隧道未启动", endpointRuntimeStatus: [null] })
  )
})
