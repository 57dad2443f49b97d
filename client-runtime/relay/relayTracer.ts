import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import type * as Tracer from "effect/Tracer"

/** A tracer for operations of the relay alone. The phone has none. */
export const RelayClientTracer = Context.Reference<Option.Option<Tracer.Tracer>>(
  "@quarnix/shared/relayTracing/RelayClientTracer",
  { defaultValue: Option.none }
)

export const withRelayClientTracing = <A, E, R>(operation: Effect.Effect<A, E, R>): Effect.Effect<A, E, R> =>
  Effect.flatMap(
    RelayClientTracer,
    Option.match({ onNone: () => operation, onSome: (tracer) => Effect.withTracer(operation, tracer) })
  )
