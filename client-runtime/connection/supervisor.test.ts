import { assert, describe, it } from "@effect/vitest"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as PubSub from "effect/PubSub"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { recordRelaySpans } from "../relay/relayTracer.testing.ts"
import { fakeSession } from "../rpc/session.testing.ts"
import type { ConnectionState, NetworkStatus } from "./connectionState.ts"
import { Connectivity } from "./connectivity.ts"
import { ConnectionDriver } from "./driver.ts"
import { ConnectionBlockedError, type ConnectionError, ConnectionTransientError } from "./errors.ts"
import { ConnectionReplacementLatch } from "./replacementLatch.ts"
import { make } from "./supervisor.ts"
import { BearerConnectionTarget, type ConnectionTarget, RelayConnectionTarget } from "./targets.ts"
import { type ConnectionWakeup, ConnectionWakeups } from "./wakeups.ts"

const environmentId = EnvironmentId.make("office")
const bearer = BearerConnectionTarget.make({
  environmentId,
  label: "办公室电脑",
  connectionId: "bearer:office"
})
const relay = RelayConnectionTarget.make({ environmentId, label: "办公室电脑" })

const dropped = new ConnectionTransientError({ reason: "transport", detail: "dropped" })
const unauthorized = new ConnectionBlockedError({ reason: "authentication", detail: "no" })
const replaced = new ConnectionBlockedError({ reason: "replaced", detail: "taken" })

type Answer = "connects" | "never answers" | "breaks" | ConnectionError

/** A computer that answers as told, a network, and a phone that wakes up. */
const setup = Effect.fnUntraced(function* (options: {
  readonly answer: Answer
  readonly target?: ConnectionTarget
  readonly network?: NetworkStatus
  readonly desired?: boolean
}) {
  const network = yield* PubSub.unbounded<NetworkStatus>()
  const wakeups = yield* PubSub.unbounded<ConnectionWakeup>()
  const computer = {
    answer: options.answer,
    probe: Effect.void as Effect.Effect<void, ConnectionError>,
    attempts: 0,
    openSessions: 0,
    probes: 0,
    replaced: false,
    drop: (_error: ConnectionError): Effect.Effect<unknown> => Effect.void
  }
  const target = options.target ?? bearer
  const prepared = {
    environmentId,
    label: target.label,
    httpBaseUrl: "http://office",
    socketUrl: "ws://office",
    httpAuthorization: null,
    target
  }
  const services = Layer.mergeAll(
    Layer.succeed(Connectivity, {
      status: Effect.succeed(options.network ?? "online"),
      changes: Stream.fromPubSub(network)
    }),
    Layer.succeed(ConnectionWakeups, { changes: Stream.fromPubSub(wakeups) }),
    Layer.succeed(ConnectionReplacementLatch, {
      isReplaced: () => Effect.sync(() => computer.replaced),
      clearReplaced: () => Effect.sync(() => void (computer.replaced = false))
    }),
    Layer.succeed(ConnectionDriver, {
      connect: (_entry, report) =>
        Effect.gen(function* () {
          computer.attempts++
          yield* report({ stage: "preparing" })
          yield* report({ stage: "opening", prepared })
          if (computer.answer === "never answers") return yield* Effect.never
          if (computer.answer === "breaks") return yield* Effect.die(new Error("bug"))
          if (computer.answer !== "connects") return yield* Effect.fail(computer.answer)
          const closed = yield* Deferred.make<never, ConnectionError>()
          computer.drop = (error) => Deferred.fail(closed, error)
          computer.openSessions++
          yield* Effect.addFinalizer(() => Effect.sync(() => void computer.openSessions--))
          const session = fakeSession({
            probe: Effect.suspend(() => {
              computer.probes++
              return computer.probe
            }),
            closed: Deferred.await(closed)
          })
          return { prepared, session }
        })
    })
  )
  const supervisor = yield* make({ target }, { initiallyDesired: options.desired ?? true }).pipe(
    Effect.provide(services)
  )
  const now = SubscriptionRef.get(supervisor.state)
  const settle = Effect.promise(settled)
  yield* settle
  return {
    supervisor,
    computer,
    now,
    settle,
    wake: (kind: ConnectionWakeup) => Effect.andThen(PubSub.publish(wakeups, kind), settle),
    report: (status: NetworkStatus) => Effect.andThen(PubSub.publish(network, status), settle),
    pass: (ms: number) => Effect.andThen(TestClock.adjust(ms), settle)
  }
})

type World = Effect.Success<ReturnType<typeof setup>>

const brief = ({ phase, attempt, generation, lastFailure }: ConnectionState) =>
  `${phase} ${attempt}/${generation}${lastFailure === null ? "" : ` after ${lastFailure.reason}`}`

describe("where a signal leads", () => {
  const actions = {
    connect: (world: World) => Effect.andThen(world.supervisor.connect, world.settle),
    disconnect: (world: World) => Effect.andThen(world.supervisor.disconnect, world.settle),
    retry: (world: World) => Effect.andThen(world.supervisor.retryNow, world.settle),
    "network offline": (world: World) => world.report("offline"),
    "network unknown": (world: World) => world.report("unknown"),
    "app active": (world: World) => world.wake("application-active"),
    "app back soon": (world: World) => world.wake("application-active-probe"),
    "app back late": (world: World) => world.wake("application-active-reconnect"),
    "account changed": (world: World) => world.wake("credentials-changed")
  }

  const cases: ReadonlyArray<
    [answer: Answer, from: string, action: keyof typeof actions, to: string, target?: ConnectionTarget]
  > = [
    ["never answers", "connecting 1/1", "disconnect", "available 0/0"],
    ["never answers", "connecting 1/1", "connect", "connecting 1/1"],
    ["never answers", "connecting 1/1", "network offline", "offline 1/0"],
    ["never answers", "connecting 1/1", "app active", "connecting 1/1"],
    ["connects", "connected 1/1", "disconnect", "available 0/1"],
    ["connects", "connected 1/1", "retry", "connected 1/2"],
    ["connects", "connected 1/1", "network unknown", "connected 1/1"],
    ["connects", "connected 1/1", "network offline", "offline 1/1"],
    ["connects", "connected 1/1", "app back late", "connected 1/2"],
    ["connects", "connected 1/1", "app back soon", "connected 1/1"],
    ["connects", "connected 1/1", "account changed", "connected 1/1"],
    ["connects", "connected 1/1", "account changed", "connected 1/2", relay],
    [dropped, "backoff 1/0 after transport", "connect", "backoff 2/0 after transport"],
    [dropped, "backoff 1/0 after transport", "disconnect", "available 0/0"],
    [dropped, "backoff 1/0 after transport", "retry", "backoff 1/0 after transport"],
    [dropped, "backoff 1/0 after transport", "network unknown", "backoff 2/0 after transport"],
    [dropped, "backoff 1/0 after transport", "app back soon", "backoff 1/0 after transport"],
    [dropped, "backoff 1/0 after transport", "account changed", "backoff 2/0 after transport"],
    [unauthorized, "blocked 1/0 after authentication", "connect", "blocked 1/0 after authentication"],
    [unauthorized, "blocked 1/0 after authentication", "disconnect", "available 0/0"],
    [replaced, "blocked 1/0 after replaced", "connect", "blocked 1/0 after replaced"],
    [replaced, "blocked 1/0 after replaced", "app back late", "blocked 1/0 after replaced"],
    [replaced, "blocked 1/0 after replaced", "disconnect", "available 0/0"]
  ]
  for (const [answer, from, action, to, target = bearer] of cases) {
    it.effect(`${from}, ${action}: ${to}`, () =>
      Effect.gen(function* () {
        const world = yield* setup({ answer, target })
        assert.strictEqual(brief(yield* world.now), from)
        yield* actions[action](world)
        assert.strictEqual(brief(yield* world.now), to)
      })
    )
  }
})

describe("a computer that does not answer", () => {
  it.effect("is tried on a ladder, and says when next", () =>
    Effect.gen(function* () {
      const world = yield* setup({ answer: "never answers" })
      for (const [index, delay] of [1000, 2000, 4000, 8000, 16000, 16000].entries()) {
        yield* world.pass(15_000)
        const state = yield* world.now
        assert.strictEqual(brief(state), `backoff ${index + 1}/0 after timeout`)
        assert.strictEqual(
          state.retryAt,
          (yield* TestClock.testClockWith((clock) => clock.currentTimeMillis)) + delay
        )
        yield* world.pass(delay - 1)
        assert.strictEqual((yield* world.now).phase, "backoff")
        yield* world.pass(1)
        assert.strictEqual((yield* world.now).phase, "connecting")
      }
    })
  )

  it.effect("is tried again after a bug in the attempt, not in a tight loop", () =>
    Effect.gen(function* () {
      const world = yield* setup({ answer: "breaks" })
      assert.strictEqual(brief(yield* world.now), "backoff 1/0 after transport")
      assert.strictEqual(world.computer.attempts, 1)
    })
  )
})

describe("a connection", () => {
  it.effect("starts the ladder anew only if it had lasted", () =>
    Effect.gen(function* () {
      const world = yield* setup({ answer: dropped })
      world.computer.answer = "connects"
      yield* world.pass(1000)
      assert.strictEqual(brief(yield* world.now), "connected 2/1")
      yield* world.pass(29_999)
      yield* world.computer.drop(dropped)
      yield* world.settle
      assert.strictEqual(brief(yield* world.now), "backoff 2/1 after transport")
      yield* world.pass(2000)
      yield* world.pass(30_000)
      yield* world.computer.drop(dropped)
      yield* world.settle
      const state = yield* world.now
      assert.strictEqual(
        state.retryAt! - (yield* TestClock.testClockWith((clock) => clock.currentTimeMillis)),
        1000
      )
    })
  )

  it.effect("that no longer answers a probe is replaced at once", () =>
    Effect.gen(function* () {
      const world = yield* setup({ answer: "connects" })
      world.computer.probe = Effect.never
      yield* world.wake("application-active-probe")
      yield* world.wake("application-active-probe")
      assert.strictEqual(world.computer.probes, 1)
      world.computer.answer = "never answers"
      yield* world.pass(3000)
      assert.strictEqual(brief(yield* world.now), "connecting 1/2 after timeout")
      assert.strictEqual(world.computer.openSessions, 0)
    })
  )

  it.effect("has its session before it says connected, and none once it says anything else", () =>
    Effect.gen(function* () {
      const world = yield* setup({ answer: "connects", desired: false })
      const seen: Array<string> = []
      yield* SubscriptionRef.changes(world.supervisor.state).pipe(
        Stream.runForEach((state) =>
          Effect.sync(() => {
            const open = Option.isSome(SubscriptionRef.getUnsafe(world.supervisor.session))
            seen.push(`${state.phase} ${open ? "open" : "none"}`)
          })
        ),
        Effect.forkScoped
      )
      yield* world.settle
      yield* world.supervisor.connect
      yield* world.settle
      yield* world.supervisor.disconnect
      yield* world.settle
      assert.include(seen, "connected open")
      assert.notInclude(seen, "connected none")
      assert.strictEqual(seen.at(-1), "available none")
      assert.strictEqual(world.computer.openSessions, 0)
    })
  )
})

it.effect("a phone that wakes after a long sleep starts over at once, whatever woke it first", () =>
  Effect.gen(function* () {
    const world = yield* setup({ answer: dropped })
    world.computer.answer = unauthorized
    yield* world.pass(1000)
    assert.strictEqual(brief(yield* world.now), "blocked 2/0 after authentication")
    yield* world.wake("application-active-reconnect")
    assert.strictEqual(brief(yield* world.now), "blocked 1/0 after authentication")
    world.computer.answer = dropped
    yield* world.wake("application-active-reconnect")
    world.computer.answer = "connects"
    yield* world.pass(1000)
    assert.strictEqual(brief(yield* world.now), "connected 2/1")
    // The phone wakes after a long sleep while its network also changes, so two signals come at once.
    yield* Effect.all([world.wake("application-active-probe"), world.wake("application-active-reconnect")], {
      concurrency: 2
    })
    assert.strictEqual(brief(yield* world.now), "connected 1/2")
  })
)

it.effect("a computer taken by another phone comes back only when the user asks", () =>
  Effect.gen(function* () {
    const world = yield* setup({ answer: "connects" })
    world.computer.replaced = true
    yield* world.computer.drop(replaced)
    yield* world.report("unknown")
    assert.strictEqual(brief(yield* world.now), "blocked 1/1 after replaced")
    yield* world.supervisor.retryNow
    yield* world.settle
    assert.strictEqual(brief(yield* world.now), "connected 1/2")
  })
)

it.effect("a computer about to connect never seems unwanted", () =>
  Effect.gen(function* () {
    const online = yield* setup({ answer: "never answers" })
    assert.strictEqual((yield* online.now).stage, "opening")
    const offline = yield* setup({ answer: "never answers", network: "offline" })
    assert.strictEqual(brief(yield* offline.now), "offline 1/0")
    assert.strictEqual(offline.computer.attempts, 0)
  })
)

describe("an attempt over the relay", () => {
  const recorder = () => {
    const { spans, traced } = recordRelaySpans()
    /**
     * One text for each attempt: its numbers, how many attempts failed before it, and the earlier attempt that it is linked to.
     */
    const attempts = () => {
      const own = spans.filter(({ name }) => name === "relay.connection.attempt")
      return own.map(({ attributes, links, parent }) => {
        assert.isTrue(Option.isNone(parent))
        const linked = links.map(
          ({ attributes: link, span }) =>
            ` after ${own.findIndex(({ spanId }) => spanId === span.spanId) + 1}, ${link["connection.retry.delay_ms"]} ms, ${link["connection.retry.reason"]}`
        )
        return `${attributes.get("connection.attempt")}/${attributes.get("connection.generation")} ${attributes.get("connection.retry.failure_count")}${linked.join()}`
      })
    }
    return { attempts, traced }
  }

  it.effect("is a trace that names the failed one before it, until the ladder starts anew", () => {
    const { attempts, traced } = recorder()
    return Effect.gen(function* () {
      const world = yield* setup({ answer: dropped, target: relay })
      yield* world.pass(1000)
      world.computer.answer = "connects"
      yield* world.pass(2000)
      yield* world.computer.drop(dropped)
      yield* world.settle
      yield* world.pass(4000)
      yield* world.wake("application-active-reconnect")
      assert.deepStrictEqual(attempts(), [
        "1/1 0",
        "2/1 1 after 1, 1000 ms, transport",
        "3/1 2 after 2, 2000 ms, transport",
        "4/2 3 after 3, 4000 ms, transport",
        "1/3 0"
      ])
    }).pipe(traced)
  })

  it.effect("that was given up is not named", () => {
    const { attempts, traced } = recorder()
    return Effect.gen(function* () {
      const world = yield* setup({ answer: "never answers", target: relay })
      yield* world.pass(15_000)
      yield* world.pass(1000)
      assert.deepStrictEqual(attempts(), ["1/1 0", "2/1 0"])
    }).pipe(traced)
  })
})
