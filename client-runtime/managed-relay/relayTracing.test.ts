import { assert, describe, it } from "@effect/vitest"
import { RelayEnvironmentConnectScope } from "@quarnix/contracts/relay/relayAccess"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Tracer from "effect/Tracer"
import { remoteHttpClientLayer } from "../authorization/remoteHttpClient.ts"
import { RelayClientTracer, withRelayClientTracing } from "../relay/relayTracer.ts"
import { makeCloud, OFFICE, signInOf } from "./cloud.testing.ts"
import { ManagedRelayClient } from "./managedRelayClient.ts"
import { makeRelayClientTracingLayer, nonInterferingTracer, traceSafeError } from "./relayTracingLayer.ts"

describe("what a trace says of a failure", () => {
  const ownCause = new Error("round")
  ownCause.cause = ownCause
  it.each([
    ["a text", ["Error: "]],
    [{ _tag: "LoadFailure", message: "张三", traceId: "t-1" }, ["LoadFailure: t-1"]],
    [new TypeError("张三", { cause: new RangeError("李四") }), ["TypeError: ", "RangeError: "]],
    [ownCause, ["Error: ", "Error: "]]
  ] as const)("%j", (failure, told) => {
    const copies = [traceSafeError(failure)]
    while (copies[0]!.cause instanceof Error) copies.unshift(copies[0]!.cause)
    assert.deepStrictEqual(
      copies.toReversed().map(({ message, name }) => `${name}: ${message}`),
      [...told]
    )
    assert.notMatch(copies.at(-1)!.stack!, /张三|李四|a text|round/)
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

it.effect("tells the service that keeps it no secret", () => {
  const cloud = makeCloud()
  // The relay's answer is malformed, and the error about it quotes the answer.
  cloud.answers["/v1/environments/office/connect"] = { environmentId: OFFICE, credential: ["once-only"] }
  const clerkToken = signInOf("li")
  let told = ""
  const exporting = makeRelayClientTracingLayer(
    { tracesUrl: "https://traces.test", tracesToken: "t", tracesDataset: "d" },
    { serviceName: "s", serviceVersion: "1", runtime: "node", client: "web" }
  ).pipe(
    Layer.provide(
      remoteHttpClientLayer(async (...request) => {
        told += await new Request(...request).text()
        return new Response()
      })
    ),
    // Without this, the exporter and the relay client would share one HTTP client.
    Layer.fresh
  )
  return Effect.gen(function* () {
    yield* Effect.gen(function* () {
      const relay = yield* ManagedRelayClient
      const scopes = [RelayEnvironmentConnectScope] as const
      yield* Effect.flip(relay.connectEnvironment({ clerkToken, scopes, environmentId: OFFICE }))
      const visit = Effect.fail(new Error("no answer from wss://office.test/ws?wsTicket=once-only")).pipe(
        Effect.withSpan("visit", {
          attributes: { "url.full": "https://office.test/x?q=张三", "url.query": "q=张三" }
        })
      )
      yield* Effect.flip(withRelayClientTracing(visit))
    }).pipe(Effect.provide(cloud.relay()), Effect.provide(exporting))
    for (const word of ["managedRelay.connectEnvironment", "SchemaError", "https://office.test/x"]) {
      assert.include(told, word)
    }
    for (const secret of ["once-only", "relay-1", clerkToken, "张三"]) assert.notInclude(told, secret)
  })
})
