import * as Clock from "effect/Clock"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import type { WebSocketEvent } from "effect/socket/Socket"
import * as Stream from "effect/Stream"

// Whoever carries the frames between phone and computer may leave some out. The phone sees that in their numbers, and not
// what was in them: a piece of a reply, after which the computer waits to hear that it was taken, or the answer to a call.

/** A message of a socket whose frames are numbered. */
export interface NumberedMessage extends WebSocketEvent {
  /** The number before it never came. */
  readonly isAfterGap: boolean
}

export const isAfterGap = (message: WebSocketEvent): boolean =>
  (message as Partial<NumberedMessage>).isAfterGap === true

const FIRST_PAUSE_MS = 1_000

/** As often as a screen asks anew anyway. */
const LONGEST_PAUSE_MS = 60_000

/**
 * Tells of gaps at once, and then ever more rarely while there are more of them: some computers skip numbers without
 * leaving anything out, and a relay that leaves out every tenth frame is not to be given ever more to carry. The last gap
 * is always told of.
 */
export const gapWatch = Effect.gen(function* () {
  const seen = yield* Queue.sliding<void>(1)
  let next = Deferred.makeUnsafe<void>()
  yield* Effect.gen(function* () {
    let pause = FIRST_PAUSE_MS
    while (true) {
      const since = yield* Clock.currentTimeMillis
      yield* Queue.take(seen)
      if ((yield* Clock.currentTimeMillis) - since >= LONGEST_PAUSE_MS) pause = FIRST_PAUSE_MS
      const told = next
      next = Deferred.makeUnsafe()
      yield* Deferred.succeed(told, undefined)
      yield* Effect.sleep(pause)
      pause = Math.min(2 * pause, LONGEST_PAUSE_MS)
    }
  }).pipe(Effect.forkScoped)
  return {
    see: () => void Queue.offerUnsafe(seen, undefined),
    /** Lasts until something that was said before may be missing. */
    gap: Effect.suspend(() => Deferred.await(next))
  }
})

/** A subscription that starts anew after each gap, and ends when the computer ends it. */
export const startingAnew = <A, E, R>(
  gap: Effect.Effect<void>,
  subscription: Stream.Stream<A, E, R>
): Stream.Stream<A, E, R> => {
  const end = Symbol()
  return Stream.concat(Stream.succeed(undefined), Stream.fromEffectRepeat(gap)).pipe(
    Stream.switchMap(() => Stream.concat(subscription, Stream.succeed(end))),
    Stream.takeWhile((item): item is A => item !== end)
  )
}
