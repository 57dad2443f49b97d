import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Tracer from "effect/Tracer"
import { RelayClientTracer } from "./relayTracer.ts"

/** What is traced of the relay by an operation that runs as `traced`. */
export const recordRelaySpans = () => {
  const spans: Array<Tracer.Span> = []
  const tracer = Tracer.make({
    span: (options) => {
      const span = new Tracer.NativeSpan(options)
      spans.push(span)
      return span
    }
  })
  return { spans, traced: Effect.provideService(RelayClientTracer, Option.some(tracer)) }
}
