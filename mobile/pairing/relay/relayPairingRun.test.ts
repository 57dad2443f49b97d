import { describe, it } from "@effect/vitest"
import { relayByHand, randomBytes } from "@quarnix/client-runtime/relay/relay.testing"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { accountHint } from "@quarnix/shared/crypto/relayPairing"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as TestClock from "effect/testing/TestClock"
import { beforeEach, expect, vi } from "vitest"
import { type PairingPhone, pairOverRelay, type RelayPairingPhase } from "./relayPairingRun"

beforeEach(() => {
  for (const method of ["info", "warn", "log"] as const) vi.spyOn(console, method).mockReturnValue()
})

const until = (isSo: () => boolean) =>
  Effect.promise(async () => {
    while (!isSo()) await new Promise((resolve) => setImmediate(resolve))
  })

/** A phone that read a computer's code, and a computer that the test speaks for. */
const start = Effect.fnUntraced(function* (phone: Partial<PairingPhone> = {}, hint?: string) {
  const relay = relayByHand()
  const phases: Array<RelayPairingPhase> = []
  const told: Array<string> = []
  const key = bytesToBase64Url(relay.desktop.publicKey)
  const run = yield* pairOverRelay(
    {
      relayId: "c1",
      relayUrl: "wss://relay.test/v1/relay",
      did: "did",
      pk: key,
      ps: key,
      exp: 0,
      ...(hint !== undefined && { ah: hint })
    },
    {
      device: relay.device,
      loadKeyPair: async () => relayKeyPair(randomBytes(32)),
      isProductRelay: () => true,
      getDeviceToken: () => "t",
      onTokenRefused: (message) => told.push(message),
      checkToken: () => {},
      getAccountUserId: () => "u",
      getDeviceId: async () => "phone-1",
      clientMetadata: () => ({ label: "手机", os: "Android" }),
      knownKeyOf: () => null,
      register: async ({ pairingToken }) => void told.push(`registered ${pairingToken}`),
      ...phone
    },
    (phase) => phases.push(phase)
  ).pipe(Effect.forkScoped({ startImmediately: true }))
  const names = () => phases.map(({ phase }) => phase).join()
  const ended = until(() => /failed|succeeded/.test(names()))
  const last = () => phases.at(-1) as Extract<RelayPairingPhase, { phase: "failed" }>
  /** The computer, once it has been asked. */
  const asked = Effect.gen(function* () {
    yield* until(() => relay.opened.length > 0)
    const computer = yield* relay.openSession
    const request = JSON.parse(yield* computer.take)
    return { ...computer, request, say: (message: unknown) => computer.send(JSON.stringify(message)) }
  })
  return { relay, run, phases, names, ended, last, told, asked }
})

const environment = {
  environmentId: "office",
  label: "办公室电脑",
  platform: { os: "windows", arch: "x64" },
  serverVersion: "1.0.0",
  capabilities: { repositoryIdentity: false }
}

describe("the answer", () => {
  it.effect.each([
    [{ ok: false, reason: "rejected" }, "rejected"],
    [{ ok: false }, "bad_request"],
    [{ ok: true, environment, pairingToken: "" }, "bad_request"],
    [{ ok: true, environment: { label: "办公室电脑" }, pairingToken: "t" }, "bad_request"],
    [{ type: "news" }, "bad_request"],
    [[], "bad_request"]
  ] as const)("%j ends it with %s, and the connection", ([answer, reason]) =>
    Effect.gen(function* () {
      const pairing = yield* start()
      const computer = yield* pairing.asked
      yield* computer.say(Array.isArray(answer) ? answer : { type: "pair_result", ...answer })
      yield* pairing.ended
      expect(pairing.last().reason).toBe(reason)
      yield* until(() => pairing.relay.closes.length > 0)
      expect(pairing.relay.closes).toEqual(["4110 Pairing finished."])
    })
  )

  it.effect("that lets the phone in is stored before the user hears of it", () =>
    Effect.gen(function* () {
      const pairing = yield* start()
      const computer = yield* pairing.asked
      expect(computer.request).toMatchObject({
        proof: expect.stringMatching(/^[\w-]{43}$/),
        device: { id: "phone-1", label: "手机", platform: "android" }
      })
      yield* computer.say({ type: "pair_pending", timeoutSeconds: 30 })
      yield* until(() => pairing.phases.length === 2)
      yield* computer.say({ type: "pair_pending" })
      yield* until(() => pairing.phases.length === 3)
      yield* computer.say({ type: "pair_result", ok: true, environment, pairingToken: "p" })
      yield* pairing.ended
      expect(pairing.phases).toEqual([
        { phase: "connecting" },
        { phase: "confirming", sas: computer.digits, deadlineMs: 45_000 },
        { phase: "confirming", sas: computer.digits, deadlineMs: 75_000 },
        { phase: "registering" },
        { phase: "succeeded", environmentId: "office", label: "办公室电脑" }
      ])
      expect(pairing.told).toEqual(["registered p"])
    })
  )

  it.effect("that cannot be stored is no success", () =>
    Effect.gen(function* () {
      const pairing = yield* start({ register: () => Promise.reject(new Error("full")) })
      yield* (yield* pairing.asked).say({ type: "pair_result", ok: true, environment, pairingToken: "p" })
      yield* pairing.ended
      expect(pairing.last().reason).toBe("register_failed")
    })
  )
})

describe("nobody is waited for longer than", () => {
  it.effect("the relay takes to find the computer, and the computer to answer", () =>
    Effect.gen(function* () {
      const lost = yield* start()
      yield* until(() => lost.relay.opened.length > 0)
      yield* TestClock.adjust(15_000)
      yield* lost.ended
      expect(lost.last().reason).toBe("device_not_online")

      const silent = yield* start()
      yield* silent.asked
      yield* Effect.promise(settled)
      yield* TestClock.adjust(15_000)
      yield* silent.ended
      expect(silent.last().reason).toBe("desktop_no_response")
    })
  )

  it.effect("the user is given to look at the computer", () =>
    Effect.gen(function* () {
      const pairing = yield* start()
      yield* (yield* pairing.asked).say({ type: "pair_pending", timeoutSeconds: 30 })
      yield* until(() => pairing.phases.length === 2)
      yield* TestClock.adjust(44_999)
      expect(pairing.names()).toBe("connecting,confirming")
      yield* TestClock.adjust(1)
      yield* pairing.ended
      expect(pairing.last().reason).toBe("timeout")
    })
  )
})

it.effect.each([
  [{ code: 4404, reason: "mobile_replaced" }, "device_not_online", []],
  [{ code: 4001, reason: "token_expired" }, "token_expired", ["登录已过期，请重新登录。"]],
  [{ code: 1006, reason: "" }, "connection_lost", []]
] as const)("the relay's end %j is the reason %s", ([event, reason, told]) =>
  Effect.gen(function* () {
    const pairing = yield* start()
    yield* until(() => pairing.relay.opened.length > 0)
    pairing.relay.emit("close", event)
    yield* pairing.ended
    expect([pairing.last().reason, pairing.told]).toEqual([reason, told])
  })
)

it.effect.each([
  ["authentication", { getDeviceToken: () => null }, undefined],
  ["account_mismatch", {}, accountHint("somebody else")],
  ["account_mismatch", { getAccountUserId: () => null }, accountHint("u")],
  ["local_error", { isProductRelay: () => false }, undefined],
  ["local_error", { loadKeyPair: () => Promise.reject(new Error("locked")) }, accountHint("u")]
] as const)("with %s no connection is opened: %j", ([reason, phone, hint]) =>
  Effect.gen(function* () {
    const pairing = yield* start(phone, hint)
    yield* pairing.ended
    expect([pairing.names(), pairing.last().reason]).toEqual(["connecting,failed", reason])
    expect(pairing.relay.opened).toEqual([])
  })
)

it.effect("a pairing that is cancelled opens nothing more, and says nothing more", () =>
  Effect.gen(function* () {
    let give = (_: ReturnType<typeof relayKeyPair>) => {}
    const early = yield* start({ loadKeyPair: () => new Promise((resolve) => (give = resolve)) })
    early.run.interruptUnsafe()
    give(relayKeyPair(randomBytes(32)))
    yield* Effect.promise(settled)
    expect([early.names(), early.relay.opened]).toEqual(["connecting", []])

    const late = yield* start()
    const computer = yield* late.asked
    late.run.interruptUnsafe()
    yield* computer.say({ type: "pair_result", ok: true, environment, pairingToken: "p" })
    yield* until(() => late.relay.closes.length > 0)
    expect([late.names(), late.relay.closes, late.told]).toEqual([
      "connecting",
      ["4110 Pairing finished."],
      []
    ])
  })
)
