import { beforeEach, describe, it } from "@effect/vitest"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import type { WsRpcProtocolClient } from "@quarnix/client-runtime/rpc/endingClient"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { expect, vi } from "vitest"
import {
  setRelayPairingMetadata,
  relayPairingOf,
  deleteRelayPairingMetadata
} from "../../persistence/connections/relayPairings"
import { layer as secureStorageLayer, make as storage } from "../../persistence/MobileSecureStorage"
import { moveAppTo } from "../../platform/device/appState.testing"
import { secureStorage } from "../../platform/storage/secrets/secureStorage"
import { setAccountSession } from "../accountSession"
import { isConvSyncV2Peer } from "../conversationSync"
import { DEVICE_FEATURES } from "./deviceFeatures"
import {
  DEVICE_REGISTRATION_INTERVAL_MS,
  type FailedAttempts,
  registrationDevice,
  runDeviceRegistrationRound
} from "./deviceRegistration"
import { mobileDeviceRegistrationLayer } from "./deviceRegistrationLayer"
import { removeDeviceRegistration } from "./deviceRegistrationTable"

const KEY = "veskora.device-registration.v1"
const known = (deviceId: string) => ({ deviceId, registeredAt: "2026-01-01T00:00:00.000Z" })
const stored = async () => JSON.parse((await secureStorage.getItem(KEY)) || "{}")

beforeEach(async () => {
  await secureStorage.removeItem(KEY)
  vi.spyOn(console, "log").mockReturnValue()
})

it.each([
  ["a".repeat(65), {}, null],
  ["a b", {}, null],
  ["a.b", {}, null],
  ["a-b", { label: "  " }, { label: "手机" }],
  ["a-b", { label: ` ${"长".repeat(70)}`, deviceModel: " " }, { label: "长".repeat(64) }],
  ["a-b", { label: "手机", deviceModel: "P".repeat(70) }, { label: "手机", model: "P".repeat(64) }],
  ["a-b", { label: `${"长".repeat(63)}😀` }, { label: "长".repeat(63) }]
])("with the id %s and %j a phone introduces itself as %j", (id, metadata, device) => {
  expect(registrationDevice(id, () => metadata, "android")).toEqual(
    device && { id, platform: "android", features: DEVICE_FEATURES, ...device }
  )
})

/** One computer that supports registration, and registration rounds at the times that the test names. */
const rounds = Effect.gen(function* () {
  const computer = yield* connectionByHand
  const registry = yield* EnvironmentRegistry.pipe(Effect.provide(computer.registry))
  const failedAttempts: FailedAttempts = new Map()
  let requests = 0
  return {
    computer,
    requests: () => requests,
    /** `answer` is what the computer does with each registration. */
    answering: (answer: Effect.Effect<unknown, any>) =>
      computer.connected(
        fakeSession({
          client: {
            [WS_METHODS.veskoraRegisterDevice]: () =>
              Effect.andThen(
                Effect.sync(() => requests++),
                answer
              )
          } as Partial<WsRpcProtocolClient>
        })
      ),
    round: (now: number, deviceId = "phone-1") =>
      Effect.gen(function* () {
        yield* runDeviceRegistrationRound({
          entries: yield* SubscriptionRef.get(registry.entries),
          registry,
          storage,
          hasCapability: () => Effect.succeed(true),
          getDeviceToken: () => "token",
          getDeviceId: async () => deviceId,
          clientMetadata: () => ({ label: "手机" }),
          platform: "android",
          now,
          failedAttempts
        })
      })
  }
})

describe("rounds", () => {
  it.effect("register once, and again under a new id, without losing other computers", () =>
    Effect.gen(function* () {
      yield* storage.setItem(KEY, JSON.stringify({ home: known("phone-1") }))
      const { answering, requests, round } = yield* rounds
      yield* answering(Effect.void)
      yield* round(0)
      yield* round(1)
      expect(requests()).toBe(1)
      yield* round(2, "phone-2")
      expect(yield* Effect.promise(stored)).toEqual({
        home: known("phone-1"),
        office: { deviceId: "phone-2", registeredAt: "1970-01-01T00:00:00.002Z" }
      })
    })
  )

  it.effect("leave a computer that failed alone for a while, but not under another id", () =>
    Effect.gen(function* () {
      const { answering, requests, round } = yield* rounds
      yield* answering(Effect.fail("busy"))
      yield* round(0)
      yield* round(DEVICE_REGISTRATION_INTERVAL_MS - 1)
      expect(requests()).toBe(1)
      yield* round(DEVICE_REGISTRATION_INTERVAL_MS)
      expect(requests()).toBe(2)
      yield* round(DEVICE_REGISTRATION_INTERVAL_MS, "phone-2")
      expect(requests()).toBe(3)
    })
  )

  it.effect("begin a new table in place of one that makes no sense, but not of one out of reach", () =>
    Effect.gen(function* () {
      const { answering, requests, round } = yield* rounds
      yield* answering(Effect.void)
      yield* storage.setItem(KEY, JSON.stringify({ home: known("phone-1") }))
      const read = vi.spyOn(secureStorage, "getItem").mockRejectedValue(new Error("locked"))
      yield* round(0)
      read.mockRestore()
      expect(requests()).toBe(0)

      yield* storage.setItem(KEY, '{"office":{}}')
      yield* round(1)
      expect(Object.keys(yield* Effect.promise(stored))).toEqual(["office"])
    })
  )

  it.effect("note a computer without an address with how it is reached", () =>
    Effect.gen(function* () {
      const { answering, computer, requests, round } = yield* rounds
      const { environmentId } = computer
      yield* answering(Effect.void)
      yield* setRelayPairingMetadata({
        environmentId,
        backendOrigin: "",
        relayUrl: "",
        publicKey: "",
        did: "",
        relayOnly: true
      })
      yield* round(0)
      yield* round(1)
      expect(requests()).toBe(1)
      expect(relayPairingOf(environmentId)).toMatchObject({ deviceRegisteredId: "phone-1" })
      expect(yield* Effect.promise(stored)).toEqual({})
      yield* deleteRelayPairingMetadata(environmentId)
    })
  )

  it.effect("do not bring back what was removed while they ran", () =>
    Effect.gen(function* () {
      const home = EnvironmentId.make("home")
      yield* storage.setItem(KEY, JSON.stringify({ home: known("phone-1") }))
      const { answering, computer, requests, round } = yield* rounds
      const asked = yield* Deferred.make<void>()
      const answer = yield* Deferred.make<void>()
      yield* answering(Effect.andThen(Deferred.succeed(asked, undefined), Deferred.await(answer)))
      const running = yield* Effect.forkChild(round(0))
      yield* Deferred.await(asked)
      yield* removeDeviceRegistration(home)
      yield* removeDeviceRegistration(computer.environmentId)
      yield* Deferred.succeed(answer, undefined)
      yield* Fiber.join(running)
      expect(yield* Effect.promise(stored)).toEqual({})

      // Paired anew, the computer is told again.
      yield* round(1)
      expect(requests()).toBe(2)
    })
  )
})

describe("while the app runs", () => {
  const settle = Effect.promise(settled)
  const pass = (ms: number) => Effect.andThen(TestClock.adjust(ms), settle)

  const running = Effect.gen(function* () {
    const computer = yield* connectionByHand
    const told: Array<string> = []
    const session = (name: string, capabilities: object) =>
      computer.connected(
        fakeSession({
          initialConfig: Effect.succeed(serverConfigFixture({ capabilities })),
          client: {
            [WS_METHODS.veskoraRegisterDevice]: ({ device }: { device: { label: string } }) =>
              Effect.sync(() => void told.push(`${name}: ${device.label}`))
          } as unknown as Partial<WsRpcProtocolClient>
        })
      )
    yield* Layer.build(
      mobileDeviceRegistrationLayer.pipe(Layer.provide([computer.registry, secureStorageLayer]))
    )
    yield* settle
    const { entries } = yield* EnvironmentRegistry.pipe(Effect.provide(computer.registry))
    const pairAnother = SubscriptionRef.update(entries, (current) =>
      new Map(current).set(EnvironmentId.make("home"), Array.from(current.values())[0]!)
    )
    return { session, told, pairAnother }
  })
  const CAPABLE = { veskoraDeviceRegister: true, veskoraRichBlocks: { version: 1, kinds: [] } } as const
  const signedIn = Effect.promise(() =>
    setAccountSession({
      phase: "signedIn",
      token: "t",
      tokenKind: "device",
      expiresAt: null,
      user: { id: "u", phone: "13800138000" }
    })
  )

  it.effect("every new session hears of the phone at once, and a round registers it once", () =>
    Effect.gen(function* () {
      yield* signedIn
      const { pairAnother, session, told } = yield* running
      yield* session("first", CAPABLE)
      yield* settle
      yield* pairAnother
      yield* settle
      expect(told).toEqual(["first: 沈律师的手机"])
      yield* pass(1000)
      expect(told).toHaveLength(2)
      yield* session("second", CAPABLE)
      yield* settle
      moveAppTo("active")
      yield* pass(1000)
      yield* pass(DEVICE_REGISTRATION_INTERVAL_MS + 1000)
      expect(told.slice(2)).toEqual(["second: 沈律师的手机"])
    })
  )

  it.effect("what a computer says of conversations is remembered for when it is away", () =>
    Effect.gen(function* () {
      const { session } = yield* running
      const office = EnvironmentId.make("office")
      const isPeer = () => isConvSyncV2Peer(relayPairingOf(office)!)
      yield* setRelayPairingMetadata({
        environmentId: office,
        backendOrigin: "",
        relayUrl: "",
        publicKey: "",
        did: ""
      })
      yield* session("new", { veskoraConversationSync: { version: 2 } })
      yield* settle
      expect(isPeer()).toBe(true)
      yield* session("older", {})
      yield* settle
      expect(isPeer()).toBe(false)
      yield* deleteRelayPairingMetadata(office)
    })
  )

  it.effect("nobody hears of it who did not ask, or while nobody is signed in", () =>
    Effect.gen(function* () {
      yield* signedIn
      const { session, told } = yield* running
      yield* session("old", {})
      yield* pass(1000)
      yield* Effect.promise(() => setAccountSession({ phase: "signedOut" }))
      yield* session("new", CAPABLE)
      yield* pass(1000)
      expect(told).toEqual([])
    })
  )
})
