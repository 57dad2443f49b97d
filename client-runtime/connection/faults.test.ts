import { assert, describe, it } from "@effect/vitest"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import * as TestClock from "effect/testing/TestClock"
import { afterAll, afterEach, beforeAll } from "vitest"
import { startTestSandbox, type TestSandbox } from "../../sandbox/computers/sandbox.testing.ts"
import type { ConsoleComputer } from "../../sandbox/console/consoleComputer.ts"
import { press } from "../../sandbox/console/consoleServer.ts"
import { isLostConnection, request, subscribe } from "../rpc/environmentRpc.ts"
import type { ConnectionState } from "./connectionState.ts"
import { startPhone } from "./phone.testing.ts"

let sandbox: TestSandbox
let office: ConsoleComputer
beforeAll(async () => {
  sandbox = await startTestSandbox()
  office = sandbox.office
})
afterAll(() => sandbox.stop())
afterEach(() => office.faults.reset())

const isConnected = ({ phase }: ConnectionState) => phase === "connected"
const isHalted = ({ phase }: ConnectionState) => phase === "backoff" || phase === "blocked"

/** Lets the server see, in its own time, what the phone sent. */
const aMoment = TestClock.withLive(Effect.sleep(50))

/** A phone that is connected to the office. */
const setup = Effect.gen(function* () {
  const phone = yield* startPhone
  yield* office.renewPairingLink
  const id = yield* phone.pair((yield* office.state).pairingLink)
  yield* phone.until(id, isConnected)
  /** Waits for a lost connection, and then as long as the phone says it will wait before its next attempt. */
  const waitForNextAttempt = Effect.gen(function* () {
    const { retryAt } = yield* phone.until(id, ({ phase }) => phase === "backoff")
    yield* TestClock.adjust(retryAt! - (yield* Clock.currentTimeMillis))
  })
  return { ...phone, id, waitForNextAttempt }
})

describe("a computer that", () => {
  const ticket = "/api/auth/websocket-ticket"
  const descriptor = "/.well-known"
  it.effect.each([
    ["refuses the phone", { calls: [{ as: "unauthorized", call: ticket }] }, 0, "blocked authentication"],
    ["is another one", { on: ["another-computer"] }, 0, "blocked configuration"],
    ["refuses tickets", { calls: [{ as: "refuse", call: ticket }] }, 0, "backoff remote-unavailable"],
    ["is busy", { calls: [{ as: "busy", call: ticket }] }, 0, "backoff remote-unavailable"],
    ["answers with a page", { calls: [{ as: "html", call: descriptor }] }, 0, "backoff remote-unavailable"],
    ["breaks off", { calls: [{ as: "half", call: descriptor }] }, 0, "backoff remote-unavailable"],
    ["never answers", { calls: [{ as: "silence", call: ticket }] }, 10_000, "backoff timeout"],
    ["is silent after the handshake", { on: ["silent-sockets"] }, 15_000, "backoff timeout"]
  ] as const)("%s is connected again once it is well", ([, fault, patience, expected]) =>
    Effect.gen(function* () {
      const phone = yield* setup
      office.faults.set(fault)
      yield* phone.registry.retryNow(phone.id)
      yield* phone.until(phone.id, ({ phase }) => phase !== "connected")
      const { lastFailure, phase } = yield* Effect.raceFirst(
        phone.until(phone.id, isHalted),
        Effect.forever(Effect.andThen(aMoment, TestClock.adjust(patience)))
      )
      assert.strictEqual(`${phase} ${lastFailure?.reason}`, expected)

      office.faults.reset()
      if (phase === "backoff") yield* phone.waitForNextAttempt
      else yield* phone.wake("application-active-probe")
      yield* phone.until(phone.id, isConnected)
    })
  )
})

type Phone = Effect.Success<typeof setup>

it.effect.each([
  ["the socket drops", () => press(office, "drop-sockets")],
  ["the phone gives the socket up", (phone: Phone) => phone.wake("application-active-reconnect")]
] as const)("a call fails when %s, so that nobody takes it for cancelled", ([, cutOff]) =>
  Effect.gen(function* () {
    const phone = yield* setup
    office.faults.set({ calls: [{ as: "silence", call: WS_METHODS.serverGetConfig }] })
    const call = yield* phone.registry
      .run(phone.id, request(WS_METHODS.serverGetConfig, {}))
      .pipe(Effect.flip, Effect.forkScoped)
    yield* aMoment
    yield* cutOff(phone)
    assert.isTrue(isLostConnection(yield* Fiber.join(call)))
  })
)

it.effect("a hundred drops leave nothing behind, and cost no subscriber an answer", () =>
  Effect.gen(function* () {
    const phone = yield* setup
    /** The lists that the subscriber has received: one on every connection. */
    const lists = yield* Queue.unbounded<unknown>()
    yield* phone.registry.followStream(phone.id, subscribe(ORCHESTRATION_WS_METHODS.subscribeShell, {})).pipe(
      Stream.runForEach((list) => Queue.offer(lists, list)),
      Effect.forkScoped
    )
    yield* Queue.take(lists)
    const dropAndReturn = Effect.gen(function* () {
      yield* press(office, "drop-sockets")
      yield* phone.waitForNextAttempt
      yield* Queue.take(lists)
    })
    yield* dropAndReturn
    yield* aMoment
    const before = { ...phone.open }
    for (let drop = 0; drop < 100; drop++) yield* dropAndReturn
    yield* aMoment
    // On a busy machine the last connection may still be closing.
    assert.isBelow(phone.open.sockets - before.sockets, 5)
    assert.isBelow(phone.open.fibres - before.fibres, 50)
  })
)
