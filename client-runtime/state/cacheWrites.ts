import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"

/** A stream changes its data many times a second; the cache is written once it pauses for this long. */
const QUIET_MS = 500

/** Gives what takes a new value. Only the newest is written, and none once the scope has closed. */
export const writeWhenQuiet = Effect.fnUntraced(function* <A, R>(
  write: (value: A) => Effect.Effect<void, never, R>
) {
  const newest = yield* Queue.sliding<A>(1)
  yield* Stream.fromQueue(newest).pipe(
    Stream.debounce(QUIET_MS),
    Stream.runForEach(write),
    Effect.forkScoped({ startImmediately: true })
  )
  return (value: A) => Effect.asVoid(Queue.offer(newest, value))
})
