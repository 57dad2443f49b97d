import { it } from "@effect/vitest"
import { ConnectionDriver } from "@quarnix/client-runtime/connection/driver"
import { make } from "@quarnix/client-runtime/connection/supervisor"
import { BearerConnectionTarget } from "@quarnix/client-runtime/connection/targets"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { afterEach, beforeEach, expect, vi } from "vitest"
import { moveAppTo } from "../../platform/device/appState.testing"
import { changeNetworkUnseen, moveNetworkTo } from "../../platform/device/network.testing"
import { connectivityLayer, wakeupsLayer } from "./deviceEvents"

const WIFI = { isConnected: true, type: "WIFI" } as const
const CELLULAR = { isConnected: true, type: "CELLULAR" } as const
const NO_NETWORK = { isConnected: false, type: "NONE" } as const
const MINUTE_MS = 60_000

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] })
})
afterEach(() => {
  vi.useRealTimers()
  moveAppTo("active")
  moveNetworkTo(WIFI)
})

const pass = (ms: number) => vi.setSystemTime(Date.now() + ms)

const putAside = (ms: number, meanwhile: () => void = () => undefined) => {
  moveAppTo("background")
  pass(ms)
  meanwhile()
  moveAppTo("active")
}

/** A part of the system, such as a question for permission, covers the app for a while. The app goes on. */
const cover = (ms: number) => {
  moveAppTo("inactive")
  pass(ms)
  moveAppTo("active")
}

/** A phone that is connected to one computer. */
const connected = Effect.gen(function* () {
  const target = BearerConnectionTarget.make({
    environmentId: EnvironmentId.make("office"),
    label: "办公室电脑",
    connectionId: "bearer:office"
  })
  const seen = { sessions: 0, probes: 0 }
  const session = fakeSession({ probe: Effect.sync(() => void seen.probes++), closed: Effect.never })
  const prepared = {
    environmentId: target.environmentId,
    label: target.label,
    httpBaseUrl: "http://office",
    socketUrl: "ws://office",
    httpAuthorization: null,
    target
  }
  const driver = Layer.succeed(ConnectionDriver, {
    connect: () =>
      Effect.sync(() => {
        seen.sessions++
        return { prepared, session }
      })
  })
  const { state } = yield* make({ target }, { initiallyDesired: true }).pipe(
    Effect.provide([driver, connectivityLayer, wakeupsLayer])
  )
  /** What becomes of the connection after an event. */
  const after = Effect.fnUntraced(function* (event: () => void) {
    yield* Effect.promise(settled)
    event()
    yield* Effect.promise(settled)
    const { phase } = yield* SubscriptionRef.get(state)
    return `${phase}, ${seen.sessions} sessions, ${seen.probes} probes`
  })
  return { after }
})

it.effect("a phone asks after its connection, or opens a new one, as its day goes on", () =>
  Effect.gen(function* () {
    const { after } = yield* connected
    const day: ReadonlyArray<readonly [happens: string, event: () => void, expected: string]> = [
      ["nothing", () => undefined, "connected, 1 sessions, 0 probes"],
      ["another app for a moment", () => putAside(5_000), "connected, 1 sessions, 1 probes"],
      ["out of the house", () => moveNetworkTo(CELLULAR), "connected, 1 sessions, 2 probes"],
      ["half an hour in a pocket", () => putAside(30 * MINUTE_MS), "connected, 2 sessions, 2 probes"],
      ["a look at the notifications", () => cover(MINUTE_MS), "connected, 2 sessions, 3 probes"],
      ["into a lift", () => moveNetworkTo(NO_NETWORK), "offline, 2 sessions, 3 probes"],
      ["out of it", () => moveNetworkTo(WIFI), "connected, 3 sessions, 3 probes"],
      [
        "asleep while the network went",
        () => putAside(MINUTE_MS, () => changeNetworkUnseen(NO_NETWORK)),
        "offline, 3 sessions, 3 probes"
      ],
      [
        "and came back",
        () => putAside(MINUTE_MS, () => changeNetworkUnseen(WIFI)),
        "connected, 4 sessions, 3 probes"
      ]
    ]
    for (const [happens, event, expected] of day) expect(yield* after(event), happens).toBe(expected)
  })
)
