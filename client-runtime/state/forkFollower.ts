import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"

/**
 * Follows a computer for as long as the scope lives, or until it is refused. Only the log is told of the refusal: the
 * data that is there stays to be read.
 */
export const forkFollower =
  (warn: (error: unknown) => Effect.Effect<void>) =>
  <A, E, R>(work: Effect.Effect<A, E, R>) =>
    work.pipe(
      Effect.catchCause((cause) =>
        Cause.hasInterruptsOnly(cause) ? Effect.void : warn(Cause.squash(cause))
      ),
      Effect.forkScoped
    )
