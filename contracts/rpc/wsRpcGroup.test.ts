import * as Exit from "effect/Exit"
import * as Option from "effect/Option"
import * as Rpc from "effect/rpc/Rpc"
import * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { EnvironmentAuthorizationError } from "../environment/authorization.ts"
import { ORCHESTRATION_WS_METHODS } from "../orchestration/orchestrationMethods.ts"
import { WS_METHODS } from "./wsMethods.ts"
import { WsRpcGroup } from "./wsRpcGroup.ts"

const UNDECLARED = ["projects.list", "projects.add", "projects.remove"]

const STREAMS = [
  "cloud.installRelayClient",
  "git.runStackedAction",
  "orchestration.subscribeShell",
  "orchestration.subscribeThread",
  "previewAutomation.connect",
  "provider.auth.subscribe",
  "provider.install.subscribe",
  "pullRequests.subscribeRefreshes",
  "server.updateServerWithProgress",
  "terminal.attach"
]

const declarations = [...WsRpcGroup.requests.values()] as ReadonlyArray<Rpc.AnyWithProps>

// A new method raises the figures in these two tests, which notice if one gets lost.
it("names each method once, under a key made of its name", () => {
  expect(Object.keys(WS_METHODS)).toHaveLength(173)
  const methods = [...Object.values(WS_METHODS), ...Object.values(ORCHESTRATION_WS_METHODS)]
  expect(new Set(methods).size).toBe(181)
  for (const [key, method] of Object.entries(WS_METHODS)) {
    expect(key).toBe(method.replace(/\.(.)/g, (_, letter: string) => letter.toUpperCase()))
  }
})

it("declares every method of the two tables but three", () => {
  const methods = [...Object.values(WS_METHODS), ...Object.values(ORCHESTRATION_WS_METHODS)]
  expect(declarations.map((rpc) => rpc._tag).toSorted()).toEqual(
    methods.filter((method) => !UNDECLARED.includes(method)).toSorted()
  )
  expect(declarations).toHaveLength(178)
})

it("streams what is subscribed to, and ten more", () => {
  const streams = declarations.filter((rpc) => RpcSchema.isStreamSchema(rpc.successSchema))
  const subscriptions = Object.values(WS_METHODS).filter((method) => method.startsWith("subscribe"))
  expect(streams.map((rpc) => rpc._tag).toSorted()).toEqual([...STREAMS, ...subscriptions].toSorted())
  expect(streams).toHaveLength(21)
})

it("lets every method answer that a scope is missing", () => {
  const denied = new EnvironmentAuthorizationError({ message: "no", requiredScope: "relay:read" })
  for (const { _tag, successSchema, errorSchema } of declarations) {
    const errors = RpcSchema.isStreamSchema(successSchema) ? successSchema.error : errorSchema
    expect(Schema.is(errors)(denied), _tag).toBe(true)
  }
})

const process = { pid: 7, signal: "SIGINT", signaled: false } as const

it.each([
  ["no value", WS_METHODS.attachmentsDelete, undefined],
  ["an empty record", WS_METHODS.serverProbe, {}],
  ["a value that nobody checks", WS_METHODS.veskoraBlockAction, { ok: [1, null, { deep: "x" }] }],
  ["a value that may be none", WS_METHODS.serverSignalProcess, { ...process, message: Option.none() }],
  ["a value that is there", WS_METHODS.serverSignalProcess, { ...process, message: Option.some("gone") }]
])("answers over the wire with %s", (_, method, answer) => {
  const rpc = declarations.find(({ _tag }) => _tag === method)!
  const wire = Schema.toCodecJson(Rpc.exitSchema(rpc)) as unknown as Schema.Codec<unknown>
  const sent = JSON.stringify(Schema.encodeSync(wire)(Exit.succeed(answer)))
  expect(Schema.decodeUnknownSync(wire)(JSON.parse(sent))).toEqual(Exit.succeed(answer))
})
