import { assert, it } from "@effect/vitest"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as TestClock from "effect/testing/TestClock"
import { gapWatch } from "./gaps.ts"

it.effect("a gap is told of at once, a thousand of them some times an hour, and the last one always", () =>
  Effect.gen(function* () {
    const { gap, see } = yield* gapWatch
    const told: Array<number> = []
    yield* gap.pipe(
      Effect.andThen(Clock.currentTimeMillis),
      Effect.tap((at) => Effect.sync(() => told.push(at))),
      Effect.forever,
      Effect.forkScoped({ startImmediately: true })
    )
    for (let gaps = 0; gaps < 1000; gaps++) {
      see()
      yield* TestClock.adjust("3.6 seconds")
    }
    const last = yield* Clock.currentTimeMillis
    yield* TestClock.adjust("1 minute")
    assert.strictEqual(told[0], 0)
    assert.isBelow(told.length, 70)
    assert.isAbove(told.at(-1)!, last - 3600)

    const before = told.length
    yield* TestClock.adjust("2 minutes")
    for (const pause of ["0 seconds", "1 second"] as const) {
      yield* TestClock.adjust(pause)
      see()
    }
    yield* TestClock.adjust("1 second")
    assert.strictEqual(told.length, before + 2)
  })
)
