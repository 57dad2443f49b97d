import { assert, describe, it } from "@effect/vitest"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  type RelayDpopAccessTokenScope,
  RelayEnvironmentConnectScope,
  RelayEnvironmentStatusScope
} from "@quarnix/contracts/relay/relayAccess"
import * as Effect from "effect/Effect"
import { NETWORK_BLOCKING_HINT } from "../connection/errors.ts"
import { recordRelaySpans } from "../relay/relayTracer.testing.ts"
import { makeCloud, OFFICE, Refusal, relayRefusesToken, signInOf } from "./cloud.testing.ts"
import { type ManagedRelayCachedAccessToken, ManagedRelayClient } from "./managedRelayClient.ts"
import { mapManagedRelayError } from "./relayErrorMapping.ts"

const clerkToken = signInOf("li")
const EXCHANGE = "/v1/client/dpop-token"
const CONNECT = [RelayEnvironmentConnectScope] as const
const BOTH = [RelayEnvironmentStatusScope, RelayEnvironmentConnectScope] as const

const connect = (scopes: ReadonlyArray<RelayDpopAccessTokenScope> = CONNECT, token = clerkToken) =>
  Effect.flatMap(ManagedRelayClient, (relay) =>
    relay.connectEnvironment({ clerkToken: token, scopes, environmentId: OFFICE })
  )

describe("the token for the relay", () => {
  it.effect.each([
    ["serves again", [connect(), connect()], 1],
    ["serves a request that needs less", [connect(BOTH), connect()], 1],
    ["does not serve one that needs more", [connect(), connect(BOTH)], 2],
    ["is asked for by all who need it at once", [Effect.all([connect(), connect()], { concurrency: 2 })], 1],
    ["is for one account", [connect(), connect(CONNECT, signInOf("wang"))], 2],
    ["is not kept when nobody can say whose it is", [connect(CONNECT, "?"), connect(CONNECT, "?")], 2]
  ] as const)("%s", ([, requests, exchanges]) => {
    const cloud = makeCloud()
    return Effect.gen(function* () {
      for (const request of requests) yield* request
      assert.strictEqual(cloud.count(EXCHANGE), exchanges)
    }).pipe(Effect.provide(cloud.relay()))
  })

  const kept = (expiresAtMillis: number): ManagedRelayCachedAccessToken => ({
    accountId: "li",
    clientId: "orvel-web",
    relayUrl: "https://relay.test",
    thumbprint: "key",
    scopes: CONNECT,
    accessToken: "kept",
    expiresAtMillis
  })
  it.effect.each([
    [4_000, "DPoP relay-1"],
    [6_000, "DPoP kept"]
  ] as const)("that expires in %i ms", ([expiresAt, used]) => {
    const cloud = makeCloud()
    const accessTokenStore = {
      load: Effect.succeed([kept(expiresAt)]),
      save: () => Effect.void,
      clear: Effect.void
    }
    return Effect.gen(function* () {
      yield* connect()
      assert.strictEqual(cloud.calls.at(-1)?.token, used)
    }).pipe(Effect.provide(cloud.relay({ accessTokenStore })))
  })

  it.effect("is renewed once when the relay refuses it", () => {
    const cloud = makeCloud()
    cloud.answers["/v1/environments/office/connect"] = relayRefusesToken
    return Effect.gen(function* () {
      const error = yield* Effect.flip(connect())
      assert.deepStrictEqual(
        cloud.calls.map(({ token }) => token),
        [null, "DPoP relay-1", null, "DPoP relay-2"]
      )
      assert.deepInclude(mapManagedRelayError(error), {
        _tag: "ConnectionBlockedError",
        reason: "authentication",
        traceId: "t"
      })
    }).pipe(Effect.provide(cloud.relay()))
  })

  it.effect("is refused when it allows more than was asked", () => {
    const cloud = makeCloud()
    const answer = cloud.answers[EXCHANGE] as (call: unknown) => object
    cloud.answers[EXCHANGE] = (call: unknown) => ({ ...answer(call), scope: BOTH.join(" ") })
    return Effect.gen(function* () {
      assert.strictEqual((yield* Effect.flip(connect()))._tag, "ManagedRelayAccessTokenScopesUnexpectedError")
      assert.strictEqual(cloud.count("/v1/environments/office/connect"), 0)
    }).pipe(Effect.provide(cloud.relay()))
  })
})

describe("a trace", () => {
  const told = ({ spans }: ReturnType<typeof recordRelaySpans>, name: string) =>
    spans
      .filter((span) => span.name === `clientRuntime.managedRelay.${name}`)
      .map(({ attributes }) => Object.fromEntries(attributes))
  const asked = { "relay.client_id": "orvel-web", "relay.scopes": BOTH.join(" ") }

  it.effect("says what was asked for, and whether a kept token served", () => {
    const recorded = recordRelaySpans()
    const requests = Effect.all([connect(BOTH), connect(BOTH), connect(BOTH, "?")])
    return Effect.gen(function* () {
      yield* recorded.traced(requests)
      assert.deepStrictEqual(told(recorded, "obtainAccessToken"), [
        { ...asked, "relay.token_cache.result": "miss" },
        { ...asked, "relay.token_cache.result": "hit" },
        {
          ...asked,
          "relay.token_cache.result": "bypass",
          "relay.token_cache.bypass_reason": "invalid_subject_token"
        }
      ])
      assert.deepStrictEqual(told(recorded, "exchangeAccessToken"), [asked, asked])
      assert.deepStrictEqual(told(recorded, "authorize")[0], {
        ...asked,
        "http.request.method": "POST",
        "url.full": "https://relay.test/v1/environments/office/connect"
      })
      assert.deepStrictEqual(told(recorded, "connectEnvironment")[0], { "environment.id": OFFICE })
    }).pipe(Effect.provide(makeCloud().relay()))
  })

  it.effect("says that a token was refused", () => {
    const cloud = makeCloud()
    const recorded = recordRelaySpans()
    const route = "/v1/environments/office/connect"
    const answer = cloud.answers[route]
    cloud.answers[route] = () => (cloud.count(route) === 1 ? relayRefusesToken : answer)
    return Effect.gen(function* () {
      yield* recorded.traced(connect())
      assert.deepStrictEqual(told(recorded, "connectEnvironment"), [
        {
          "environment.id": OFFICE,
          "relay.token_cache.invalidated": true,
          "relay.token_cache.invalidation_reason": "invalid_bearer",
          "relay.token_cache.retry_after_invalidation": true
        }
      ])
    }).pipe(Effect.provide(cloud.relay()))
  })
})

describe("a request whose proof names its address", () => {
  type Relay = ManagedRelayClient["Service"]
  const environmentId = EnvironmentId.make("律所 2/3")
  const there = `/v1/environments/${encodeURIComponent(environmentId)}`
  it.effect.each<[string, (relay: Relay) => Effect.Effect<unknown, unknown>]>([
    [`${there}/status`, (relay) => relay.getEnvironmentStatus({ clerkToken, scopes: BOTH, environmentId })],
    [`${there}/connect`, (relay) => relay.connectEnvironment({ clerkToken, scopes: BOTH, environmentId })],
    [
      "/v1/mobile/devices/%E6%89%8B%E6%9C%BA",
      (relay) => relay.unregisterDevice({ clerkToken, deviceId: "手机" })
    ],
    ["/v1/mobile/agent-activity", (relay) => relay.getAgentActivitySnapshot({ clerkToken })]
  ])("%s", ([route, ask]) => {
    const cloud = makeCloud()
    const { answers } = cloud
    for (const answer of ["status", "connect"]) {
      answers[`${there}/${answer}`] = answers[`/v1/environments/office/${answer}`]
    }
    answers["/v1/mobile/devices/%E6%89%8B%E6%9C%BA"] = { ok: true }
    return Effect.gen(function* () {
      yield* ask(yield* ManagedRelayClient)
      assert.strictEqual(cloud.calls.at(-1)?.route, route)
    }).pipe(Effect.provide(cloud.relay()))
  })
})

describe("a failure of the relay", () => {
  const list = Effect.flatMap(ManagedRelayClient, (relay) => relay.listEnvironments({ clerkToken }))
  const sentence = "Could not list relay-managed environments."
  it.effect.each([
    ["no network", "relay-unavailable", `${sentence} ${NETWORK_BLOCKING_HINT}`],
    [new Refusal(502, "bad gateway"), "relay-unavailable", sentence],
    [{ environments: "?" }, "relay-unavailable", sentence],
    [relayRefusesToken, "authentication", "Relay authentication failed: invalid_bearer."]
  ] as const)("%j", ([answer, reason, detail]) => {
    const cloud = makeCloud()
    cloud.answers["/v1/environments"] = answer
    return Effect.gen(function* () {
      assert.deepInclude(mapManagedRelayError(yield* Effect.flip(list)), { reason, detail })
    }).pipe(Effect.provide(cloud.relay()))
  })

  it.effect.each([
    "http://relay.test",
    "https://relay.test/v1",
    "https://li@relay.test",
    "https://relay.test?a=1"
  ])("nobody is asked at %s", (relayUrl) => {
    const cloud = makeCloud()
    return Effect.gen(function* () {
      assert.strictEqual((yield* Effect.flip(list))._tag, "ManagedRelayUrlInvalidError")
      assert.deepStrictEqual(cloud.calls, [])
    }).pipe(Effect.provide(cloud.relay({ relayUrl })))
  })
})
