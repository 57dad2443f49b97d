import * as NodeHttpServer from "@effect/platform-node/NodeHttpServer"
import { assert, describe, it } from "@effect/vitest"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import type { ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import { settled } from "@quarnix/shared/settled.testing"
import type * as Cause from "effect/Cause"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Fiber from "effect/Fiber"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServer from "effect/http/HttpServer"
import * as Layer from "effect/Layer"
import * as Queue from "effect/Queue"
import * as RpcGroup from "effect/rpc/RpcGroup"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import * as RpcServer from "effect/rpc/RpcServer"
import * as Scope from "effect/Scope"
import * as Socket from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import * as TestClock from "effect/testing/TestClock"
import { BearerConnectionTarget } from "../connection/targets.ts"
import { serverConfigFixture } from "./serverConfig.testing.ts"
import { layerWithOptions, RpcSessionFactory } from "./sessionFactory.ts"

const environmentId = EnvironmentId.make("office")
const target = BearerConnectionTarget.make({
  environmentId,
  label: "办公室电脑",
  connectionId: "bearer:office"
})

const methods = [
  WS_METHODS.subscribeServerConfig,
  WS_METHODS.serverGetConfig,
  WS_METHODS.serverProbe
] as const
type Served = Extract<RpcGroup.Rpcs<typeof WsRpcGroup>, { readonly _tag: (typeof methods)[number] }>
const served = RpcGroup.make(
  ...methods.map((method) => WsRpcGroup.requests.get(method)!)
) as unknown as RpcGroup.RpcGroup<Served>

/** A computer that says of its configuration what the test puts into the queue. */
const computer = Effect.gen(function* () {
  const events = yield* Queue.unbounded<ServerConfigStreamEvent, Cause.Done>()
  const calls: Array<string> = []
  const call = (name: string) => Effect.sync(() => void calls.push(name))
  const handlers = served.toLayer({
    [WS_METHODS.subscribeServerConfig]: () =>
      Stream.concat(Stream.fromEffectDrain(call("subscribe")), Stream.fromQueue(events)),
    [WS_METHODS.serverGetConfig]: () => Effect.as(call("get"), serverConfigFixture({ label: "新名字" })),
    [WS_METHODS.serverProbe]: () => Effect.as(call("probe"), {})
  })
  const rpcs = RpcServer.layer(served).pipe(
    Layer.provide([handlers, RpcServer.layerProtocolWebsocket({ path: "/ws" })]),
    Layer.provide(RpcSerialization.layerJson)
  )
  const services = yield* Layer.build(
    Layer.provideMerge(
      HttpRouter.serve(rpcs, { disableLogger: true, disableListenLog: true }),
      NodeHttpServer.layerTest
    )
  )
  const address = HttpServer.formatAddress(Context.get(services, HttpServer.HttpServer).address)
  return { events, calls, socketUrl: `${address.replace("http", "ws")}/ws` }
})

const open = (socketUrl: string, sockets = Socket.layerWebSocketConstructorGlobal) =>
  Effect.flatMap(RpcSessionFactory, (sessions) =>
    sessions.connect({
      environmentId,
      label: target.label,
      httpBaseUrl: "",
      socketUrl,
      httpAuthorization: null,
      target
    })
  ).pipe(Effect.provide(layerWithOptions({}).pipe(Layer.provide(sockets))))

/** Sockets on which the test can put words into the computer's mouth. */
const overheard = () => {
  const requests: Array<{ readonly id: string }> = []
  let socket: WebSocket | undefined
  const sockets = Layer.succeed(Socket.WebSocketConstructor, (url) => {
    socket = new WebSocket(url)
    const send = socket.send.bind(socket)
    socket.send = (text) => {
      const message = JSON.parse(String(text))
      if (message._tag === "Request") requests.push(message)
      send(text)
    }
    return socket
  })
  const say = (message: unknown) =>
    socket?.dispatchEvent(new MessageEvent("message", { data: JSON.stringify(message) }))
  return { requests, sockets, say }
}

const snapshot = (options?: Parameters<typeof serverConfigFixture>[0]): ServerConfigStreamEvent => ({
  version: 1,
  type: "snapshot",
  config: serverConfigFixture(options)
})
const keybindings: ServerConfigStreamEvent = {
  version: 1,
  type: "keybindingsUpdated",
  payload: { keybindings: [], issues: [] }
}

describe("a session", () => {
  it.live("is ready with the first configuration, and tells a latecomer what was missed", () =>
    Effect.gen(function* () {
      const { calls, events, socketUrl } = yield* computer
      const session = yield* open(socketUrl)
      yield* Queue.offerAll(events, [keybindings, snapshot(), snapshot({ label: "改了名" })])
      yield* session.ready
      assert.strictEqual((yield* session.initialConfig).environment.label, "办公室电脑")
      yield* session.refreshServerConfig
      const seen: Array<string> = []
      yield* session.subscribeServerConfig({}).pipe(
        Stream.runForEach((event) =>
          Effect.sync(
            () => void seen.push(event.type === "snapshot" ? event.config.environment.label : event.type)
          )
        ),
        Effect.forkScoped
      )
      const heard = (count: number) => Effect.repeat(Effect.sleep(5), { until: () => seen.length >= count })
      yield* heard(1)
      yield* Queue.offer(events, keybindings)
      yield* heard(2)
      assert.deepStrictEqual(seen, ["新名字", "keybindingsUpdated"])
      assert.deepStrictEqual(calls, ["subscribe", "get"])
    })
  )

  it.live("is ready also if the computer answers with texts for ids, as earlier versions do", () =>
    Effect.gen(function* () {
      const { events, socketUrl } = yield* computer
      const sockets = Layer.succeed(Socket.WebSocketConstructor, (url) => {
        const socket = new WebSocket(url)
        const send = socket.send.bind(socket)
        socket.send = (text) => send(String(text).replace(/"id":(\d+)/, '"id":"$1"'))
        return socket
      })
      const session = yield* open(socketUrl, sockets)
      yield* Queue.offer(events, snapshot())
      yield* session.ready
    })
  )

  it.live("probes as the computer can", () =>
    Effect.gen(function* () {
      for (const [connectionProbe, expected] of [
        [true, "probe"],
        [false, "get"]
      ] as const) {
        const { calls, events, socketUrl } = yield* computer
        const session = yield* open(socketUrl)
        yield* Queue.offer(events, snapshot({ capabilities: { connectionProbe } }))
        yield* session.probe
        assert.strictEqual(calls.at(-1), expected)
      }
    })
  )

  it.live("says why it is over", () =>
    Effect.gen(function* () {
      const { events, socketUrl } = yield* computer
      const session = yield* open(socketUrl)
      yield* Queue.offer(events, snapshot())
      yield* session.ready
      yield* Queue.end(events)
      assert.strictEqual((yield* Effect.flip(session.closed)).detail, "办公室电脑 config subscription ended.")
      const unreachable = yield* open("ws://127.0.0.1:1/ws")
      assert.strictEqual(
        (yield* Effect.flip(unreachable.ready)).detail,
        "办公室电脑 could not establish a WebSocket connection."
      )
    })
  )

  it.live("ends the call whose answer it cannot read, and is over when it cannot tell which", () =>
    Effect.gen(function* () {
      const { events, socketUrl } = yield* computer
      const { requests, say, sockets } = overheard()
      const session = yield* open(socketUrl, sockets)
      yield* Queue.offer(events, snapshot({ capabilities: { connectionProbe: true } }))
      yield* session.ready
      const another = yield* session.client[WS_METHODS.subscribeServerConfig]({
        environmentThemes: true
      }).pipe(Stream.runDrain, Effect.exit, Effect.forkScoped({ startImmediately: true }))
      yield* Effect.repeat(Effect.sleep(5), { until: () => requests.length >= 2 })
      say({ _tag: "News", requestId: requests[1]!.id })
      assert.isTrue(Exit.isFailure(yield* Fiber.join(another)))
      say({ _tag: "News" })
      yield* session.probe
      say({ news: 1 })
      assert.strictEqual((yield* Effect.flip(session.closed)).reason, "transport")
    })
  )

  it.effect.each([
    { answers: true, lasts: "20 seconds" },
    // A long answer may still be on its way.
    { answers: false, lasts: "90 seconds" }
  ] as const)("is over when the computer falls silent without an end: %j", ({ answers, lasts }) =>
    Effect.gen(function* () {
      const sockets = Layer.sync(Socket.WebSocketConstructor, () => () => {
        const socket = new EventTarget()
        const answer = (text: string) => {
          const { _tag, id } = JSON.parse(text)
          if (!answers || _tag !== "Request") return
          const data = JSON.stringify({ _tag: "Chunk", requestId: id, values: [keybindings] })
          socket.dispatchEvent(new MessageEvent("message", { data }))
        }
        return Object.assign(socket as WebSocket, { readyState: 1, send: answer, close: () => {} })
      })
      const session = yield* open("ws://office.test/ws", sockets)
      const end = yield* session.closed.pipe(Effect.flip, Effect.forkScoped({ startImmediately: true }))
      yield* Effect.promise(settled)
      yield* TestClock.adjust(lasts)
      assert.isUndefined(end.pollUnsafe())
      yield* TestClock.adjust("10 seconds")
      assert.strictEqual((yield* Fiber.join(end)).detail, "办公室电脑 disconnected.")
    })
  )

  it.live("fails a stream that is open when it is given up, so that nobody takes it for cancelled", () =>
    Effect.gen(function* () {
      const { events, socketUrl } = yield* computer
      const own = yield* Scope.make()
      const session = yield* Effect.provideService(open(socketUrl), Scope.Scope, own)
      yield* Queue.offer(events, snapshot())
      yield* session.ready
      const stream = yield* session.client[WS_METHODS.subscribeServerConfig]({
        environmentThemes: true
      }).pipe(Stream.runDrain, Effect.flip, Effect.forkScoped({ startImmediately: true }))
      yield* Scope.close(own, Exit.void)
      assert.strictEqual((yield* Fiber.join(stream))._tag, "RpcClientError")
    })
  )
})
