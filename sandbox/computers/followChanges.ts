import * as Effect from "effect/Effect"
import * as Latch from "effect/Latch"
import * as Stream from "effect/Stream"

/** Calls `listener` after every change, until the answer is called. */
export type OnChanged = (listener: () => void) => () => void

/**
 * `read` gives what is new since it was last called. It is called at once and after changes, but never before the
 * client has taken what it gave last: a slow client misses nothing and costs no memory.
 */
export const followChanges = <Item>(
  onChanged: OnChanged,
  read: () => ReadonlyArray<Item>
): Stream.Stream<Item> =>
  Stream.unwrap(
    Effect.gen(function* () {
      const latch = Latch.makeUnsafe(true)
      yield* Effect.acquireRelease(
        Effect.sync(() => onChanged(() => latch.openUnsafe())),
        (forget) => Effect.sync(forget)
      )
      // Opening the latch may run this at once, in the middle of a change. The yield lets that finish first.
      const next = Effect.map(Effect.andThen(latch.await, Effect.yieldNow), () => {
        latch.closeUnsafe()
        return read()
      })
      return Stream.flatMap(Stream.fromEffectRepeat(next), (items) => Stream.fromArray(items))
    })
  )
