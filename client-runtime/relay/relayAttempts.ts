import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import type * as Scope from "effect/Scope"
import * as Tracer from "effect/Tracer"
import { withRelayClientTracing } from "./relayTracer.ts"

interface Attempt {
  readonly attempt: number
  readonly generation: number
  /** How many attempts in a row failed before this one. With 0, it is not linked to an earlier one. */
  readonly failures: number
}

/**
 * Each attempt to reach one computer over the relay is a trace of its own, linked to the failed one before it. An attempt
 * that was given up, or ended in a bug, is followed by one without a link.
 */
export const makeRelayAttempts = (target: Readonly<Record<string, unknown>>) => {
  let last: Tracer.ExternalSpan | undefined
  let retry: Tracer.SpanLink | undefined

  return {
    traced: <A, E>(
      { attempt, failures, generation }: Attempt,
      connecting: Effect.Effect<A, E, Scope.Scope>
    ): Effect.Effect<A, E, Scope.Scope> => {
      const link = failures === 0 ? undefined : retry
      last = undefined
      const options = {
        root: true,
        attributes: {
          ...target,
          "connection.attempt": attempt,
          "connection.generation": generation,
          "connection.retry.failure_count": link === undefined ? 0 : failures
        },
        links: link === undefined ? [] : [link]
      }
      return Effect.useSpan("relay.connection.attempt", options, (span) =>
        connecting.pipe(
          Effect.onExit((exit) =>
            Effect.sync(() => {
              // Keeps only the span's ids. The span itself would hold the one before it in memory, and so on, for days.
              if (Exit.isSuccess(exit) || Cause.hasFails(exit.cause)) last = Tracer.externalSpan(span)
            })
          ),
          Effect.withParentSpan(span)
        )
      ).pipe(withRelayClientTracing)
    },

    /** To be called after the attempt has failed, or the connection that it became. */
    retriedAfter: (delayMs: number, reason: string): void => {
      retry = last && {
        span: last,
        attributes: { "connection.retry.delay_ms": delayMs, "connection.retry.reason": reason }
      }
    }
  }
}
