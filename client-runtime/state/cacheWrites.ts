import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"

/** A stream changes its data many times a second; the cache is written once it pauses for this long. */
const QUIET_MS = 500

/** An agent may work for minutes without a pause, and the app be killed meanwhile: then the cache is written all the same. */
const LONGEST_MS = 5_000

/**
 * Returns a function that takes new values and writes the newest one after a pause, but none once the scope has closed.
 * With `isCacheEmpty`, the first value is written at once.
 */
export const writeWhenQuiet = Effect.fnUntraced(function* <A, R>(
  write: (value: A) => Effect.Effect<void, never, R>,
  { isCacheEmpty = false } = {}
) {
  let isUrgent = isCacheEmpty
  const newest = yield* Queue.sliding<A>(1)
  const writeNext = Effect.gen(function* () {
    let value = yield* Queue.take(newest)
    const latest = (yield* Clock.currentTimeMillis) + (isUrgent ? 0 : LONGEST_MS)
    while ((yield* Clock.currentTimeMillis) < latest) {
      const next = yield* Effect.timeoutOption(Queue.take(newest), QUIET_MS)
      if (Option.isNone(next)) break
      value = next.value
    }
    isUrgent = false
    yield* write(value)
  })
  yield* Effect.forkScoped(Effect.forever(writeNext), { startImmediately: true })
  return (value: A) => Effect.asVoid(Queue.offer(newest, value))
})
