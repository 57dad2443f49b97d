import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"

/**
 * Runs `work`, which follows a computer, for as long as the scope lives. If the computer refuses, only the log is told:
 * the data that is there can still be read.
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
