import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"

// What keeps a computer's data current fails in the log only: the data that is there stays to be read.

export const warnOf = (environmentId: EnvironmentId) => (message: string) => (error: unknown) =>
  Effect.logWarning(message).pipe(Effect.annotateLogs({ environmentId, ...safeErrorLogAttributes(error) }))

/** Runs for as long as the scope lives, or until the computer refuses it. */
export const forkFollower =
  (environmentId: EnvironmentId, message: string) =>
  <A, E, R>(work: Effect.Effect<A, E, R>) =>
    work.pipe(
      Effect.catchCause((cause) =>
        Cause.hasInterruptsOnly(cause) ? Effect.void : warnOf(environmentId)(message)(Cause.squash(cause))
      ),
      Effect.forkScoped
    )
