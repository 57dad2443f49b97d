import * as Clock from "effect/Clock"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import type { WebSocketEvent } from "effect/socket/Socket"
import * as Stream from "effect/Stream"

// The relay may leave out frames between phone and computer. The phone sees a gap in their numbers, but not what is
// missing: a piece of a reply, for whose receipt the computer waits, or the answer to a call.

/** A message of a socket whose frames are numbered. */
export interface NumberedMessage extends WebSocketEvent {
  /** The number before it never came. */
  readonly isAfterGap: boolean
}

export const isAfterGap = (message: WebSocketEvent): boolean =>
  (message as Partial<NumberedMessage>).isAfterGap === true

const FIRST_PAUSE_MS = 1_000

/** Screens ask again this often anyway. */
const LONGEST_PAUSE_MS = 60_000

/**
 * Reports a gap at once, and further gaps ever more rarely, because each report makes the phone ask for everything again.
 * That would overload a relay that drops every tenth frame, and some computers skip numbers without leaving anything out.
 * The last gap is always reported.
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
    /** Completes at the next report of a gap: earlier messages may then be missing. */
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
