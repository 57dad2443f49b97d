import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import { withoutUrlSecrets } from "@quarnix/shared/withoutUrlSecrets"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as OtlpExporter from "effect/observability/OtlpExporter"
import * as OtlpSerialization from "effect/observability/OtlpSerialization"
import * as OtlpTracer from "effect/observability/OtlpTracer"
import * as Option from "effect/Option"
import * as Tracer from "effect/Tracer"
import { RelayClientTracer } from "../relay/relayTracer.ts"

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

/**
 * A copy of an error that is safe to send to an outside service: its name, stack, causes and trace id. The message is left
 * out, because it can quote a token, an address or an answer.
 */
export const traceSafeError = (value: unknown, seen: ReadonlySet<unknown> = new Set()): Error => {
  const { errorName, errorTag, stack = "", traceId } = safeErrorLogAttributes(value)
  const isRecord = typeof value === "object" && value !== null
  const cause = isRecord && !seen.has(value) && "cause" in value ? value.cause : undefined
  const copy = new Error(traceId)
  copy.name = errorTag ?? errorName ?? copy.name
  copy.stack = `${copy.name}: ${copy.message}\n${stack}`.replace(RUNTIME_FRAMES, "").trimEnd()
  if (cause !== undefined) {
    const safeCause = traceSafeError(cause, new Set([...seen, value]))
    copy.cause = safeCause
    copy.stack += `\nCaused by: ${safeCause.stack}`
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

/** Attributes that are left out of spans: headers hold credentials, and the query of an address may. */
const UNTOLD = /^(?:url\.query$|http\.(?:request|response)\.header\.)/

/**
 * Makes a tracer safe to use. If a span can't be recorded, the traced operation goes on all the same. Secrets are left out
 * of spans, and so are log messages, which are written for this device only.
 */
export const nonInterferingTracer = (tracer: Tracer.Tracer): Tracer.Tracer =>
  Tracer.make({
    ...(tracer.context && { context: tracer.context }),
    span: (options) => {
      const span = tracer.span(options)
      const attribute = span.attribute.bind(span)
      span.attribute = (name, value) => {
        if (!UNTOLD.test(name)) attribute(name, typeof value === "string" ? withoutUrlSecrets(value) : value)
      }
      span.event = () => {}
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

/** With a `target` of null, no traces are exported. */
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
  ).pipe(Layer.provide([OtlpSerialization.layerJson, OtlpExporter.layerFlusher]))
