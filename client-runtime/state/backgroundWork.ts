import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import { retryDelayMs } from "../connection/supervisor.ts"

// What keeps a computer's data current fails in the log only: the data that is there stays to be read.

export const warnOf = (environmentId: EnvironmentId) => (message: string) => (error: unknown) =>
  Effect.logWarning(message).pipe(Effect.annotateLogs({ environmentId, ...safeErrorLogAttributes(error) }))

/**
 * Runs for as long as the scope lives. One record that cannot be read breaks the stream it came on: the work then
 * starts over, or what it keeps would stay as it is for good. A refusal by the computer ends it.
 */
export const forkFollower =
  (environmentId: EnvironmentId, message: string) =>
  <A, E, R>(work: Effect.Effect<A, E, R>) =>
    Effect.gen(function* () {
      for (let failures = 0; ; failures++) {
        const end = yield* Effect.exit(work)
        if (Exit.isSuccess(end) || Cause.hasInterruptsOnly(end.cause)) return
        yield* warnOf(environmentId)(message)(Cause.squash(end.cause))
        if (!Cause.hasDies(end.cause)) return
        yield* Effect.sleep(retryDelayMs(failures))
      }
    }).pipe(Effect.forkScoped)
