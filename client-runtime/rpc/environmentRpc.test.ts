import { assert, describe, it } from "@effect/vitest"
import { EnvironmentAuthorizationError } from "@quarnix/contracts/environment/authorization"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Fiber from "effect/Fiber"
import * as Queue from "effect/Queue"
import { RpcClientDefect, RpcClientError } from "effect/rpc/RpcClientError"
import { SocketWriteError } from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import * as TestClock from "effect/testing/TestClock"
import { connectionByHand } from "../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../connection/supervisor.ts"
import {
  type DurableSubscriptionOptions,
  askingAgain,
  EnvironmentRpcSubscriptionObserver,
  isLostConnection,
  LONG_WORK_LIMIT,
  request,
  subscribe,
  subscribeDynamic
} from "./environmentRpc.ts"
import { gapWatch } from "./gaps.ts"
import { fakeSession } from "./session.testing.ts"

const method = WS_METHODS.subscribeServerLifecycle
const lostTransport = new RpcClientError({ reason: new RpcClientDefect({ message: "gone", cause: null }) })
const refused = new EnvironmentAuthorizationError({ message: "no", requiredScope: "orchestration:read" })

const settle = Effect.promise(settled)

/** A subscription that numbers its starts, on sessions that answer it and fail it when the test says so. */
const setup = (options: DurableSubscriptionOptions<unknown> = {}) =>
  Effect.gen(function* () {
    const office = yield* connectionByHand
    const answers = yield* Queue.unbounded<Effect.Effect<unknown, unknown>>()
    const log: Array<string> = []
    let starts = 0
    const session = fakeSession({
      client: {
        [method]: (input: unknown) => {
          log.push(`subscribed ${JSON.stringify(input)}`)
          return Stream.fromEffectRepeat(Effect.flatten(Queue.take(answers)))
        }
      } as never
    })
    yield* subscribeDynamic(
      method,
      () => Effect.sync(() => ({ start: ++starts }) as never),
      options as never
    ).pipe(
      Stream.runDrain,
      Effect.catch(() => Effect.sync(() => void log.push("failed"))),
      Effect.provideService(EnvironmentSupervisor, office.supervisor),
      Effect.provideService(EnvironmentRpcSubscriptionObserver, {
        observe: () => Effect.succeed(Effect.sync(() => void log.push("ended")))
      }),
      Effect.forkScoped
    )
    yield* settle
    const answer = (next: Effect.Effect<unknown, unknown>) =>
      Effect.andThen(Queue.offer(answers, next), settle)
    return {
      office,
      session,
      log,
      send: answer(Effect.succeed("a record")),
      failCause: (cause: Cause.Cause<unknown>) => answer(Effect.failCause(cause)),
      fail: (error: unknown) => answer(Effect.fail(error))
    }
  })

describe("a durable subscription", () => {
  it.effect("waits for a session, and starts anew on the next after a lost transport", () =>
    Effect.gen(function* () {
      const { fail, log, office, session } = yield* setup()
      assert.deepStrictEqual(log, [])
      yield* office.connected(session)
      yield* settle
      yield* fail(lostTransport)
      assert.deepStrictEqual(log, ['subscribed {"start":1}', "ended"])
      yield* office.lost({ phase: "backoff" })
      yield* office.connected(session)
      yield* settle
      assert.strictEqual(log.at(-1), 'subscribed {"start":2}')
    })
  )

  it.effect("starts anew on the same session when asked to", () =>
    Effect.gen(function* () {
      const again = yield* Queue.unbounded<void>()
      const { log, office, session } = yield* setup({ resubscribe: Stream.fromQueue(again) })
      yield* office.connected(session)
      yield* settle
      yield* Queue.offer(again, undefined)
      yield* settle
      assert.deepStrictEqual(log, ['subscribed {"start":1}', "ended", 'subscribed {"start":2}'])
    })
  )

  it.effect("starts over when the computer breaks off or cannot be read, ever later while that goes on", () =>
    Effect.gen(function* () {
      const { failCause, log, office, session } = yield* setup()
      yield* office.connected(session)
      yield* settle
      for (const [cause, delay] of [
        [Cause.die("no such kind"), 1000],
        [Cause.interrupt(), 2000]
      ] as const) {
        yield* failCause(cause)
        assert.strictEqual(log.at(-1), "ended")
        yield* TestClock.adjust(delay)
        yield* settle
      }
      assert.strictEqual(log.at(-1), 'subscribed {"start":3}')
    })
  )

  it.effect("starts over as soon as the first time once good records have come for a while", () =>
    Effect.gen(function* () {
      const { failCause, log, office, send, session } = yield* setup()
      yield* office.connected(session)
      yield* settle
      for (const start of [2, 3, 4]) {
        yield* send
        yield* TestClock.adjust(2000)
        yield* failCause(Cause.die("no such kind"))
        yield* TestClock.adjust(1000)
        yield* settle
        assert.strictEqual(log.at(-1), `subscribed {"start":${start}}`)
      }
    })
  )

  it.effect("ends on what the computer refused, unless someone takes care of it", () =>
    Effect.gen(function* () {
      const alone = yield* setup()
      yield* alone.office.connected(alone.session)
      yield* alone.fail(refused)
      assert.strictEqual(alone.log.at(-1), "failed")

      const handled = yield* setup({
        onExpectedFailure: () => Effect.void,
        retryExpectedFailureAfter: "250 millis"
      })
      yield* handled.office.connected(handled.session)
      for (const [index, delay] of [250, 500, 1000].entries()) {
        yield* handled.fail(refused)
        yield* TestClock.adjust(delay - 1)
        yield* settle
        assert.strictEqual(handled.log.at(-1), "ended")
        yield* TestClock.adjust(1)
        yield* settle
        assert.strictEqual(handled.log.at(-1), `subscribed {"start":${index + 2}}`)
      }
    })
  )
})

const tooLate = new SocketWriteError({ cause: new Error("Relay session is not ready.") })

it.effect.each([
  ["the computer cancels", Effect.interrupt],
  ["is written just as the socket closes", Effect.fail(new RpcClientError({ reason: tooLate }))]
] as const)("a call that %s has failed, as after any lost connection", ([, answer]) =>
  Effect.gen(function* () {
    const office = yield* connectionByHand
    yield* office.connected(fakeSession({ client: { [WS_METHODS.serverProbe]: () => answer } as never }))
    const probe = Effect.provideService(
      request(WS_METHODS.serverProbe, {}),
      EnvironmentSupervisor,
      office.supervisor
    )
    assert.isTrue(isLostConnection(yield* Effect.flip(probe)))
  })
)

it.effect.each([
  ["15 seconds", 15_000],
  // A round through all cases, or a PDF of many photographs.
  [LONG_WORK_LIMIT, 600_000]
] as const)(
  "a call whose time is over, %s, is taken back, so that the computer does not do it later",
  ([limit, ms]) =>
    Effect.gen(function* () {
      const office = yield* connectionByHand
      let isTakenBack = false
      const neverAnswered = Effect.onInterrupt(Effect.never, () =>
        Effect.sync(() => void (isTakenBack = true))
      )
      yield* office.connected(
        fakeSession({ client: { [WS_METHODS.serverProbe]: () => neverAnswered } as never })
      )
      const call = yield* request(WS_METHODS.serverProbe, {}, limit).pipe(
        Effect.provideService(EnvironmentSupervisor, office.supervisor),
        Effect.flip,
        Effect.forkScoped
      )
      yield* settle
      yield* TestClock.adjust(ms - 1)
      assert.isFalse(isTakenBack)
      yield* TestClock.adjust(1)
      assert.isTrue(Cause.isTimeoutError(yield* Fiber.join(call)))
      assert.isTrue(isTakenBack)
    })
)

it.effect("after a gap questions are asked anew, and what changes something is not waited for in vain", () =>
  Effect.gen(function* () {
    const office = yield* connectionByHand
    const { gap, see } = yield* gapWatch
    const heard: Array<string> = []
    /** The first answer falls into the gap. */
    const call = (name: string) => () =>
      Effect.suspend(() => {
        heard.push(name)
        return heard.filter((each) => each === name).length === 1 ? Effect.never : Effect.succeed({})
      })
    const methods = [WS_METHODS.serverProbe, WS_METHODS.serverUpdateSettings, WS_METHODS.serverUpdateProvider]
    const news = yield* Queue.unbounded<unknown>()
    yield* office.connected(
      fakeSession({
        gap,
        client: {
          ...Object.fromEntries(methods.map((name) => [name, call(name)])),
          [method]: () => Stream.concat(Stream.fromEffectDrain(call(method)()), Stream.fromQueue(news))
        } as never
      })
    )
    const started = <A, E>(work: Effect.Effect<A, E, EnvironmentSupervisor>) =>
      work.pipe(
        Effect.provideService(EnvironmentSupervisor, office.supervisor),
        Effect.forkScoped({ startImmediately: true })
      )
    const question = yield* started(askingAgain(request(WS_METHODS.serverProbe, {})))
    const change = yield* started(Effect.flip(request(WS_METHODS.serverUpdateSettings, {} as never)))
    const work = yield* started(request(WS_METHODS.serverUpdateProvider, {} as never, LONG_WORK_LIMIT))
    const subscription = yield* started(Stream.runHead(subscribe(method, {})))
    yield* settle
    see()
    yield* Fiber.join(question)
    yield* Queue.offer(news, "news")
    yield* Fiber.join(subscription)

    yield* settle
    yield* TestClock.adjust("30 seconds")
    assert.isTrue(isLostConnection(yield* Fiber.join(change)))
    assert.isUndefined(work.pollUnsafe())
    assert.deepStrictEqual(heard.toSorted(), [...methods, method, method, WS_METHODS.serverProbe].toSorted())
  })
)
