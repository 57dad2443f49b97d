import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as PubSub from "effect/PubSub"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { NetworkStatus } from "../connection/connectionState.ts"
import * as Connectivity from "../connection/connectivity.ts"
import * as Wakeups from "../connection/wakeups.ts"
import { makeCloud, OFFICE, Refusal, relayRefusesToken } from "./cloud.testing.ts"
import {
  layer,
  RelayEnvironmentDiscovery,
  type RelayEnvironmentDiscoveryState
} from "./environmentDiscovery.ts"

const STATUS = "/v1/environments/office/status"
const LIST = "/v1/environments"

const setUp = Effect.gen(function* () {
  const cloud = makeCloud()
  const network = yield* SubscriptionRef.make<NetworkStatus>("online")
  const wakeups = yield* PubSub.unbounded<Wakeups.ConnectionWakeup>()
  const services = Layer.mergeAll(
    cloud.relay(),
    Connectivity.layer({
      status: SubscriptionRef.get(network),
      changes: SubscriptionRef.changes(network)
    }),
    Wakeups.layer({ changes: Stream.fromPubSub(wakeups) })
  )
  const context = yield* Layer.build(layer.pipe(Layer.provide(services)))
  const discovery = yield* Effect.provide(RelayEnvironmentDiscovery, context)
  const until = (reached: (state: RelayEnvironmentDiscoveryState) => boolean) =>
    SubscriptionRef.changes(discovery.state).pipe(Stream.filter(reached), Stream.runHead)
  return { cloud, discovery, network, until, wakeups }
})

describe("a computer of the account", () => {
  const online = makeCloud().answers[STATUS] as object
  it.effect.each([
    ["online", online, { availability: "online" }],
    ["offline", { ...online, status: "offline" }, { availability: "offline" }],
    ["not to be asked about", relayRefusesToken, { availability: "error" }],
    [
      "mixed up with another one",
      { ...online, environmentId: "home" },
      { error: "Relay returned status for a different environment." }
    ],
    [
      "said to be elsewhere",
      {
        ...online,
        endpoint: { httpBaseUrl: "https://x.test", wsBaseUrl: "wss://x.test", providerKind: "orvel_relay" }
      },
      { error: "Relay returned status for a different environment endpoint." }
    ]
  ] as const)("is %s", ([, status, expected]) =>
    Effect.gen(function* () {
      const { cloud, discovery } = yield* setUp
      cloud.answers[STATUS] = status
      yield* discovery.refresh
      const { environments, error, refreshing } = yield* SubscriptionRef.get(discovery.state)
      const office = environments.get(OFFICE)
      assert.deepStrictEqual([environments.size, error, refreshing], [1, undefined, false])
      assert.deepInclude({ availability: office?.availability, error: office?.error?.detail }, expected)
    })
  )
})

describe("the computers of the account", () => {
  it.effect("cannot be listed: that is said, and no computer is shown", () =>
    Effect.gen(function* () {
      const { cloud, discovery } = yield* setUp
      yield* discovery.refresh
      cloud.answers[LIST] = new Refusal(500, "?")
      yield* discovery.refresh
      const state = yield* SubscriptionRef.get(discovery.state)
      assert.strictEqual(state.error?.reason, "relay-unavailable")
      assert.strictEqual(state.environments.size, 0)
    })
  )

  it.effect("stay while the network is gone, and are asked for when it is back", () =>
    Effect.gen(function* () {
      const { cloud, discovery, network, until } = yield* setUp
      yield* discovery.refresh
      yield* SubscriptionRef.set(network, "offline")
      yield* until(({ offline }) => offline)
      yield* discovery.refresh
      assert.strictEqual((yield* SubscriptionRef.get(discovery.state)).environments.size, 1)
      assert.strictEqual(cloud.count(LIST), 1)
      yield* SubscriptionRef.set(network, "online")
      yield* until(({ offline, refreshing }) => !offline && !refreshing)
      assert.strictEqual(cloud.count(LIST), 2)
    })
  )

  it.effect("of a former sign-in are never shown", () =>
    Effect.gen(function* () {
      const { cloud, discovery, until, wakeups } = yield* setUp
      const listed = cloud.answers[LIST]
      cloud.answers[LIST] = () => {
        // The answer of the old account arrives when somebody else has signed in.
        cloud.answers[LIST] = { environments: [] }
        PubSub.publishUnsafe(wakeups, "credentials-changed")
        return listed
      }
      yield* Effect.forkChild(discovery.refresh)
      yield* until(({ refreshing }) => refreshing)
      const seen: Array<number> = []
      yield* SubscriptionRef.changes(discovery.state).pipe(
        Stream.tap(({ environments }) => Effect.sync(() => seen.push(environments.size))),
        Stream.takeUntil(({ refreshing }) => !refreshing && cloud.count(LIST) === 2),
        Stream.runDrain
      )
      assert.notInclude(seen, 1)
    })
  )
})
