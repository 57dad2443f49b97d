import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as OtlpSerialization from "effect/observability/OtlpSerialization"
import * as OtlpTracer from "effect/observability/OtlpTracer"
import * as Option from "effect/Option"
import * as Tracer from "effect/Tracer"
import { RelayClientTracer } from "./relayTracer.ts"

interface RelayTracesTarget {
  readonly tracesUrl: string
  /** A secret. */
  readonly tracesToken: string
  readonly tracesDataset: string
}

interface RelayTracesResource {
  readonly serviceName: string
  readonly serviceVersion: string
  readonly runtime: string
  readonly component?: string
  readonly client: string
}

/** From here on a stack tells of the library that runs the operation, not of the operation. */
const RUNTIME_FRAMES = /\n\s+at (?:Generator\.next|.*(?:~effect\/|FiberImpl|runLoop))[^]*$/

const textField = (value: unknown, name: "message" | "name"): string | undefined => {
  const text: unknown = typeof value === "object" && value !== null ? Reflect.get(value, name) : undefined
  return typeof text === "string" ? text : undefined
}

const stackOf = ({ message, name, stack }: Error) => stack ?? `${name}: ${message}`

/** The same in plain words: an error can hold requests, tokens, and itself. */
export const traceSafeError = (value: unknown, seen: ReadonlySet<unknown> = new Set()): Error => {
  const isRecord = typeof value === "object" && value !== null
  const cause = isRecord && !seen.has(value) && "cause" in value ? value.cause : undefined
  const copy = new Error(textField(value, "message") ?? String(value))
  copy.name = textField(value, "name") ?? copy.name
  copy.stack =
    value instanceof Error ? stackOf(value).replace(RUNTIME_FRAMES, "") : `${copy.name}: ${copy.message}`
  if (cause !== undefined) {
    const safeCause = traceSafeError(cause, new Set([...seen, value]))
    copy.cause = safeCause
    copy.stack += `\nCaused by: ${stackOf(safeCause)}`
  }
  return copy
}

const traceSafeExit = (exit: Exit.Exit<unknown, unknown>): Exit.Exit<unknown, unknown> =>
  Exit.isSuccess(exit)
    ? exit
    : Exit.failCause(
        Cause.fromReasons(
          exit.cause.reasons.map((reason) => {
            if (reason._tag === "Fail") return Cause.makeFailReason(traceSafeError(reason.error))
            return reason._tag === "Die" ? Cause.makeDieReason(traceSafeError(reason.defect)) : reason
          })
        )
      )

/** Whatever goes wrong with a trace, what is traced goes on. */
export const nonInterferingTracer = (tracer: Tracer.Tracer): Tracer.Tracer =>
  Tracer.make({
    ...(tracer.context && { context: tracer.context }),
    span: (options) => {
      const span = tracer.span(options)
      const end = span.end.bind(span)
      span.end = (time, exit) => {
        try {
          end(time, traceSafeExit(exit))
        } catch {
          // The span is lost.
        }
      }
      return span
    }
  })

/** Null exports nothing. */
export const makeRelayClientTracingLayer = (
  target: RelayTracesTarget | null,
  resource: RelayTracesResource
) =>
  Layer.effect(
    RelayClientTracer,
    target === null
      ? Effect.succeedNone
      : OtlpTracer.make({
          url: target.tracesUrl,
          headers: { Authorization: `Bearer ${target.tracesToken}`, "X-Axiom-Dataset": target.tracesDataset },
          resource: {
            serviceName: resource.serviceName,
            serviceVersion: resource.serviceVersion,
            attributes: {
              "service.runtime": resource.runtime,
              "service.component": resource.component ?? "relay-client",
              "orvel.client.surface": resource.client
            }
          }
        }).pipe(Effect.map((tracer) => Option.some(nonInterferingTracer(tracer))))
  ).pipe(Layer.provide(OtlpSerialization.layerJson))
