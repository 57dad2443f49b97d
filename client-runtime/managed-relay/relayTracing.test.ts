import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Tracer from "effect/Tracer"
import { RelayClientTracer, withRelayClientTracing } from "./relayTracer.ts"
import { nonInterferingTracer, traceSafeError } from "./relayTracingLayer.ts"

describe("what a trace says of a failure", () => {
  const ownCause = new Error("round")
  ownCause.cause = ownCause
  it.each([
    ["a text", "Error", "a text", undefined],
    [{ name: "Odd", message: "said" }, "Odd", "said", undefined],
    [new TypeError("outer", { cause: "inner" }), "TypeError", "outer", "inner"],
    [ownCause, "Error", "round", "round"]
  ] as const)("%j", (failure, name, message, cause) => {
    const copy = traceSafeError(failure)
    assert.deepInclude({ name: copy.name, message: copy.message }, { name, message })
    const inner = copy.cause instanceof Error ? copy.cause : undefined
    assert.strictEqual(inner?.message, cause)
    assert.isUndefined(inner?.cause)
  })
})

it.effect("goes on when its trace breaks", () => {
  const ended: Array<string> = []
  const broken = Tracer.make({
    span: (options) => {
      const span = new Tracer.NativeSpan(options)
      span.end = () => {
        ended.push(span.name)
        throw new Error("no space left")
      }
      return span
    }
  })
  return Effect.gen(function* () {
    const traced = withRelayClientTracing(Effect.withSpan(Effect.succeed("done"), "relayed"))
    assert.strictEqual(yield* traced, "done")
    assert.deepStrictEqual(ended, ["relayed"])
  }).pipe(Effect.provideService(RelayClientTracer, Option.some(nonInterferingTracer(broken))))
})
