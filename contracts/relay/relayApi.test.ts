import * as Effect from "effect/Effect"
import * as HttpApi from "effect/http-api/HttpApi"
import * as HttpApiBuilder from "effect/http-api/HttpApiBuilder"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServer from "effect/http/HttpServer"
import * as Layer from "effect/Layer"
import * as Redacted from "effect/Redacted"
import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { afterAll, describe, expect, it } from "vitest"
import { RelayDeviceRegistrationRequest, RelayListDevicesResponseV1 } from "./mobileDevices.ts"
import { RelayClientPrincipal, RelayDpopClientAuth } from "./relayAccess.ts"
import { RelayApi } from "./relayApi.ts"
import {
  RelayAuthInvalidError,
  RelayEnvironmentConnectNotAuthorizedError,
  RelayProtectedError
} from "./relayErrors.ts"

const decodes = (schema: Schema.Top, value: unknown) =>
  Result.isSuccess(Schema.decodeUnknownResult(schema as Schema.Codec<unknown>)(value))

describe("the registration of a phone", () => {
  const preferences = {
    liveActivitiesEnabled: true,
    notificationsEnabled: true,
    notifyOnApproval: true,
    notifyOnInput: true,
    notifyOnCompletion: true,
    notifyOnFailure: true
  }
  const ios = { platform: "ios", iosMajorVersion: 18 }
  const android = { platform: "android", androidApiLevel: 24 }
  it.each([
    ["iOS", ios, true],
    ["iOS too old", { ...ios, iosMajorVersion: 17 }, false],
    ["iOS without its version", { platform: "ios", androidApiLevel: 30 }, false],
    ["iOS with an Android level besides", { ...ios, androidApiLevel: 30 }, true],
    ["Android", { ...android, pushToken: "t" }, true],
    ["Android too old", { ...android, androidApiLevel: 23 }, false],
    ["Android with an iOS version", { ...android, iosMajorVersion: 18 }, false],
    ["Android with an Apple push service", { ...android, apsEnvironment: "sandbox" }, false],
    ["Android with a Live Activity", { ...android, pushToStartToken: "t" }, false]
  ] as const)("%s", (_, device, accepted) => {
    expect(
      decodes(RelayDeviceRegistrationRequest, { deviceId: "d", label: "l", preferences, ...device })
    ).toBe(accepted)
  })
})

it("shows clients that know iOS phones only no other phone", () => {
  const notifications = {
    enabled: true,
    notifyOnApproval: true,
    notifyOnInput: true,
    notifyOnCompletion: true,
    notifyOnFailure: true
  }
  const phone = {
    deviceId: "d",
    label: "l",
    platform: "ios",
    iosMajorVersion: 18,
    appVersion: null,
    notifications,
    liveActivities: { enabled: false },
    updatedAt: "now"
  }
  expect(decodes(RelayListDevicesResponseV1, { devices: [phone] })).toBe(true)
  expect(decodes(RelayListDevicesResponseV1, { devices: [phone, { ...phone, platform: "android" }] })).toBe(
    false
  )
  expect(decodes(RelayListDevicesResponseV1, { devices: [{ ...phone, iosMajorVersion: null }] })).toBe(false)
})

it("knows an error by its tag, and says what is known of it", () => {
  const body = {
    _tag: "RelayEnvironmentConnectNotAuthorizedError",
    code: "environment_connect_not_authorized",
    traceId: "t"
  }
  const error = Schema.decodeUnknownSync(RelayProtectedError)(body)
  expect(error).toBeInstanceOf(RelayEnvironmentConnectNotAuthorizedError)
  expect(error.message).toBe("Relay environment connection is not authorized")
  expect(decodes(RelayProtectedError, { ...body, code: "auth_invalid" })).toBe(false)
})

describe("a route for holders of a bound token", () => {
  const api = HttpApi.make("RelayApi").add(RelayApi.groups.dpopClient)
  const routes = HttpApiBuilder.group(api, "dpopClient", (handlers) =>
    handlers.handleAll({
      connectEnvironment: () => Effect.fail(new RelayEnvironmentConnectNotAuthorizedError({ traceId: "t" })),
      getEnvironmentStatus: ({ params }) =>
        Effect.map(RelayClientPrincipal, ({ userId }) => ({
          environmentId: params.environmentId,
          endpoint: {
            httpBaseUrl: "https://c.test",
            wsBaseUrl: "wss://c.test",
            providerKind: "manual"
          } as const,
          status: "offline" as const,
          checkedAt: userId
        }))
    })
  )
  const auth = Layer.succeed(
    RelayDpopClientAuth,
    RelayDpopClientAuth.of({
      relayDpop: Effect.fnUntraced(function* (httpEffect, { credential }) {
        if (Redacted.value(credential) !== "good") {
          return yield* new RelayAuthInvalidError({ reason: "missing_bearer", traceId: "t" })
        }
        return yield* Effect.provideService(httpEffect, RelayClientPrincipal, { userId: "u" })
      })
    })
  )
  const { handler, dispose } = HttpRouter.toWebHandler(
    HttpApiBuilder.layer(api).pipe(Layer.provide(routes), Layer.provide([auth, HttpServer.layerServices])),
    { disableLogger: true }
  )
  afterAll(dispose)

  it.each([
    [
      "a token and its proof",
      { authorization: "DPoP good", dpop: "proof" },
      200,
      { environmentId: "甲/乙", checkedAt: "u" }
    ],
    ["a token without its proof", { authorization: "DPoP good" }, 400, undefined],
    [
      "the same token as a bearer",
      { authorization: "Bearer good", dpop: "proof" },
      401,
      { code: "auth_invalid" }
    ],
    ["nothing", {}, 401, { _tag: "RelayAuthInvalidError", reason: "missing_bearer" }]
  ] as const)("called with %s", async (_, headers, status, expected) => {
    const url = `https://relay.test/v1/environments/${encodeURIComponent("甲/乙")}/status`
    const response = await handler(new Request(url, { method: "POST", headers }))
    const text = await response.text()
    expect(response.status).toBe(status)
    if (expected === undefined) expect(text).toBe("")
    else expect(JSON.parse(text)).toMatchObject(expected)
  })
})
