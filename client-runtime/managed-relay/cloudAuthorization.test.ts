import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as TestClock from "effect/testing/TestClock"
import type { RemoteDpopAccessToken } from "../authorization/remoteDpopAccessToken.ts"
import { RemoteEnvironmentAuthorization } from "../authorization/remoteEnvironmentAuthorization.ts"
import * as TokenStore from "../authorization/tokenStore.ts"
import { ClientPresentation } from "../platform/capabilities.ts"
import { RelayDeviceIdentity } from "../platform/cloudCapabilities.ts"
import { makeCloud, OFFICE, Refusal } from "./cloud.testing.ts"
import * as CloudAuthorization from "./cloudAuthorization.ts"

const TICKET = "/api/auth/websocket-ticket"
const EXCHANGE = "/oauth/token"

const refused = new Refusal(401, {
  _tag: "EnvironmentAuthInvalidError",
  code: "auth_invalid",
  reason: "invalid_credential",
  dpopFailureReason: "time_window",
  traceId: "t"
})

const kept: RemoteDpopAccessToken = {
  environmentId: OFFICE,
  accountId: "li",
  label: "律所",
  endpoint: {
    httpBaseUrl: "https://office.test",
    wsBaseUrl: "wss://office.test",
    providerKind: "orvel_relay"
  },
  accessToken: "kept",
  expiresAtEpochMs: 3_600_000,
  dpopThumbprint: "key"
}

const setUp = (token?: RemoteDpopAccessToken) => {
  const cloud = makeCloud()
  const shelf = { token, onPut: () => {} }
  const store = TokenStore.layer({
    get: () => Effect.sync(() => Option.fromUndefinedOr(shelf.token)),
    put: (next) =>
      Effect.sync(() => {
        shelf.token = next
        shelf.onPut()
      }),
    remove: () =>
      Effect.sync(() => {
        shelf.token = undefined
      })
  })
  const device = Layer.succeed(
    RelayDeviceIdentity,
    RelayDeviceIdentity.of({ deviceId: Effect.succeed(Option.none()) })
  )
  const presentation = Layer.succeed(
    ClientPresentation,
    ClientPresentation.of({ metadata: {}, scopes: ["orchestration:read"] })
  )
  const layer = CloudAuthorization.layer.pipe(
    Layer.provide([store, device, presentation]),
    Layer.provide(cloud.relay())
  )
  return { cloud, shelf, layer }
}

const authorize = Effect.flatMap(RemoteEnvironmentAuthorization, (service) =>
  service.authorizeDpop({ expectedEnvironmentId: OFFICE })
)
const ticketOf = ({ socketUrl }: { readonly socketUrl: string }) =>
  new URL(socketUrl).searchParams.get("wsTicket")

describe("a computer of the cloud account", () => {
  it.effect.each([
    ["nothing kept", undefined, "office-1"],
    ["a token", kept, "kept"],
    ["a token for another minute", { ...kept, expiresAtEpochMs: 61_000 }, "kept"],
    ["a token that expires sooner", { ...kept, expiresAtEpochMs: 59_000 }, "office-1"],
    ["a token of another account", { ...kept, accountId: "wang" }, "office-1"],
    ["a token for another key", { ...kept, dpopThumbprint: "old" }, "office-1"]
  ] as const)("is reached with %s", ([, token, used]) => {
    const { layer, shelf } = setUp(token)
    return Effect.gen(function* () {
      const access = yield* authorize
      assert.strictEqual(ticketOf(access), `for-DPoP ${used}`)
      assert.strictEqual(shelf.token?.accessToken, used)
    }).pipe(Effect.provide(layer))
  })

  it.effect("is asked for one token by all who need it at once", () => {
    const { cloud, layer } = setUp()
    return Effect.gen(function* () {
      const both = yield* Effect.all([authorize, authorize], { concurrency: 2 })
      assert.deepStrictEqual(both.map(ticketOf), ["for-DPoP office-1", "for-DPoP office-1"])
      assert.strictEqual(cloud.count(EXCHANGE), 1)
      assert.strictEqual(cloud.count("/v1/environments/office/connect"), 1)
    }).pipe(Effect.provide(layer))
  })

  it.effect("that refuses a kept token gets a new one, and that is all", () => {
    const { cloud, layer, shelf } = setUp(kept)
    cloud.answers[TICKET] = refused
    return Effect.gen(function* () {
      assert.deepInclude(yield* Effect.flip(authorize), {
        _tag: "ConnectionBlockedError",
        reason: "authentication",
        detail:
          "The environment credential is invalid. The date and time of this device and the other end differ.",
        traceId: "t"
      })
      assert.deepStrictEqual(
        cloud.calls.filter(({ route }) => route === TICKET).map(({ token }) => token),
        ["DPoP kept", "DPoP office-1"]
      )
      assert.strictEqual(shelf.token, undefined)
    }).pipe(Effect.provide(layer))
  })

  it.effect("that refuses a token for a request beside the socket gets a new one", () => {
    const { layer, shelf } = setUp(kept)
    return Effect.gen(function* () {
      const service = yield* RemoteEnvironmentAuthorization
      const request = { expectedEnvironmentId: OFFICE, rejectedAccessToken: "kept" }
      const { httpAuthorization } = yield* service.authorizeDpopHttp(request)
      assert.deepInclude(httpAuthorization, { accessToken: "office-1" })
      assert.strictEqual(shelf.token?.accessToken, "office-1")
    }).pipe(Effect.provide(layer))
  })

  it.effect("that never answers is given up, and asked anew the next time", () => {
    const { cloud, layer } = setUp()
    const answer = cloud.answers[EXCHANGE]
    const asked = Promise.withResolvers<void>()
    cloud.answers[EXCHANGE] = () => {
      asked.resolve()
      return "silence"
    }
    return Effect.gen(function* () {
      const first = yield* Effect.forkChild(Effect.flip(authorize))
      yield* Effect.promise(() => asked.promise)
      yield* TestClock.adjust("10 seconds")
      assert.strictEqual((yield* Fiber.join(first)).reason, "timeout")
      cloud.answers[EXCHANGE] = answer
      assert.strictEqual(ticketOf(yield* authorize), "for-DPoP office-2")
    }).pipe(Effect.provide(layer))
  })
})

describe("another sign-in", () => {
  const changed = { _tag: "ConnectionBlockedError", reason: "authentication" } as const

  it.effect("of the same account gets a token of its own", () => {
    const { cloud, layer } = setUp()
    return Effect.gen(function* () {
      yield* authorize
      cloud.signIn({ accountId: "li" })
      assert.strictEqual(ticketOf(yield* authorize), "for-DPoP office-2")
    }).pipe(Effect.provide(layer))
  })

  it.effect("while a token is being kept leaves nothing behind", () => {
    const { cloud, layer, shelf } = setUp()
    shelf.onPut = () => cloud.signIn({ accountId: "wang" })
    return Effect.gen(function* () {
      assert.deepInclude(yield* Effect.flip(authorize), changed)
      assert.strictEqual(shelf.token, undefined)
    }).pipe(Effect.provide(layer))
  })

  it.effect("is needed after signing out", () => {
    const { cloud, layer } = setUp(kept)
    cloud.signIn(undefined)
    return Effect.gen(function* () {
      assert.deepInclude(yield* Effect.flip(authorize), changed)
      assert.deepStrictEqual(cloud.calls, [])
    }).pipe(Effect.provide(layer))
  })
})
