import type { ServerConfig, ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Cause from "effect/Cause"
import * as Context from "effect/Context"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Equal from "effect/Equal"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as PubSub from "effect/PubSub"
import * as RpcClient from "effect/rpc/RpcClient"
import { RpcClientDefect, RpcClientError } from "effect/rpc/RpcClientError"
import { type RequestId, ResponseExitDieEncoded } from "effect/rpc/RpcMessage"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import * as Schedule from "effect/Schedule"
import * as Semaphore from "effect/Semaphore"
import * as Socket from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import {
  ConnectionBlockedError,
  type ConnectionError,
  ConnectionTransientError,
  withNetworkHint
} from "../connection/errors.ts"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import { ConnectionReplacementLatch } from "../connection/replacementLatch.ts"
import { type RpcSession, RpcSessionFactory, type RpcSessionOptions } from "./sessionFactory.ts"
import { advanceReplay, type ServerConfigReplay, serverConfigReplayEvents } from "./serverConfigProjection.ts"
import { silenceWatch } from "./silence.ts"

/** A computer is given this long to accept a socket. */
const OPEN_TIMEOUT_MS = 15_000

const PING_INTERVAL_MS = 5_000

/** Unread configuration events kept for a slow subscriber. One who misses more is given the whole state again. */
const REPLAY_WINDOW = 64

/** Every request and its types: a phone takes a moment to evaluate them, and its first screen does not wait for it. */
const loadWsRpcGroup = Effect.promise(() => import("@quarnix/contracts/rpc/wsRpcGroup"))

const makeWsRpcProtocolClient = Effect.flatMap(loadWsRpcGroup, ({ WsRpcGroup }) => RpcClient.make(WsRpcGroup))
export type WsRpcProtocolClient = Effect.Success<typeof makeWsRpcProtocolClient>

type Receive = Parameters<RpcClient.Protocol["Service"]["run"]>[1]

const UNDERSTOOD: ReadonlySet<unknown> = new Set([
  "Chunk",
  "Exit",
  "Defect",
  "ClientProtocolError",
  "Request"
])

/**
 * The client passes over a message that it does not know, and the computer waits for ever to hear that it was taken. So
 * the message ends the call that it names, or all calls where it is no message at all.
 */
const endingUnreadCalls =
  (clientId: number, send: RpcClient.Protocol["Service"]["send"], receive: Receive): Receive =>
  (message) => {
    const { _tag, requestId } = message as { readonly _tag?: unknown; readonly requestId?: RequestId }
    if (UNDERSTOOD.has(_tag)) return receive(message)
    const detail = "The computer sent a message that cannot be read."
    if (requestId !== undefined) {
      return Effect.andThen(
        receive(ResponseExitDieEncoded({ requestId, encodedDefect: detail })),
        Effect.ignore(send(clientId, { _tag: "Interrupt", requestId }))
      )
    }
    if (typeof _tag === "string") return Effect.void
    const reason = new RpcClientDefect({ message: detail, cause: null })
    return receive({ _tag: "ClientProtocolError", error: new RpcClientError({ reason }) })
  }

/**
 * A client that can be told that its connection is over. A call that still waits then fails like any that lost its
 * transport; merely closed, it would seem cancelled, and nobody is told of what was cancelled.
 */
const clientThatEnds = Effect.fnUntraced(function* (
  protocol: RpcClient.Protocol["Service"],
  { answer, ask }: ReturnType<typeof silenceWatch>
) {
  let deliver: Receive = () => Effect.void
  const client = yield* Effect.provideService(makeWsRpcProtocolClient, RpcClient.Protocol, {
    ...protocol,
    send: (clientId, message, ...rest) => {
      // The answer to a command is short: a long silence after one means a lost connection, not a long answer.
      if (message._tag === "Request" && message.tag !== ORCHESTRATION_WS_METHODS.dispatchCommand) {
        ask(message.id)
      }
      return protocol.send(clientId, message, ...rest)
    },
    run: (clientId, receive) => {
      deliver = receive
      const read = endingUnreadCalls(clientId, protocol.send, receive)
      return protocol.run(clientId, (message) => {
        if ("requestId" in message) answer(message.requestId)
        return read(message)
      })
    }
  })
  const error = new RpcClientError({ reason: new Socket.SocketCloseError({ code: 1000 }) })
  return { client, end: Effect.suspend(() => deliver({ _tag: "ClientProtocolError", error })) }
})

type ConfigSubscription = WsRpcProtocolClient[typeof WS_METHODS.subscribeServerConfig]
export type ConfigInput = Parameters<ConfigSubscription>[0]
export type ConfigStreamError = Stream.Error<ReturnType<ConfigSubscription>>

const configInput = (options: RpcSessionOptions): ConfigInput => ({
  ...(options.environmentThemes === true && { environmentThemes: true }),
  ...(options.usageLimitSources === true && { usageLimitSources: true }),
  ...(options.usageLimitsCommand === true && { usageLimitsCommand: true })
})

/** What a failure of the session's own calls means for the connection. */
const mapRpcError =
  (prepared: PreparedConnection) =>
  (error: ConfigStreamError): ConnectionError => {
    switch (error._tag) {
      case "EnvironmentAuthorizationError":
        return new ConnectionBlockedError({ reason: "permission", detail: error.message })
      case "RpcClientError":
        return new ConnectionTransientError({
          reason: "transport",
          detail: error.reason._tag.startsWith("Socket")
            ? withNetworkHint(prepared, error.message)
            : error.message
        })
      default:
        return new ConnectionTransientError({ reason: "remote-unavailable", detail: error.message })
    }
  }

interface ServerConfigRevision {
  readonly event: ServerConfigStreamEvent
  readonly replay: ServerConfigReplay
}

export const make = Effect.fn("RpcSessionFactory.make")(function* (options: RpcSessionOptions = {}) {
  const webSocketConstructor = yield* Socket.WebSocketConstructor
  const latch = yield* Effect.serviceOption(ConnectionReplacementLatch)
  const ownInput = configInput(options)

  /** Once it is lost, whatever is still to be sent fails at once instead of waiting for another socket. */
  const openOnce = (url: string, onFrame: () => void) =>
    Socket.fromWebSocket(
      Effect.acquireRelease(
        Effect.sync(() => {
          const socket = webSocketConstructor(url)
          socket.addEventListener("message", onFrame)
          return socket
        }),
        (socket) => Effect.sync(() => socket.close(1000))
      ),
      { openTimeout: OPEN_TIMEOUT_MS, disableReconnects: true }
    )

  const connect = Effect.fnUntraced(function* (prepared: PreparedConnection) {
    const { environmentId, label } = prepared
    const toConnectionError = mapRpcError(prepared)
    yield* Effect.annotateCurrentSpan("connection.environment.id", environmentId)

    const socketOpened = yield* Deferred.make<void>()
    const socketLost = yield* Deferred.make<never, ConnectionError>()
    const firstSnapshot = yield* Deferred.make<ServerConfig>()
    const configEnded = yield* Deferred.make<void, ConfigStreamError>()
    const configClosed = yield* Deferred.make<never, ConnectionError>()

    const lossOfSocket = Effect.gen(function* () {
      if (Option.isSome(latch) && (yield* latch.value.isReplaced(environmentId))) {
        return new ConnectionBlockedError({ reason: "replaced", detail: "这台电脑正在被另一部手机使用" })
      }
      const detail = (yield* Deferred.isDone(socketOpened))
        ? `${label} disconnected.`
        : `${label} could not establish a WebSocket connection.`
      return new ConnectionTransientError({ reason: "transport", detail: withNetworkHint(prepared, detail) })
    })
    const silence = silenceWatch()
    const protocol = RpcClient.layerProtocolSocket({
      pingInterval: PING_INTERVAL_MS,
      pingTimeout: Infinity,
      retryTransientErrors: false,
      retryPolicy: Schedule.recurs(0)
    }).pipe(
      Layer.provide([
        Layer.effect(Socket.Socket, openOnce(prepared.socketUrl, silence.hear)),
        RpcSerialization.layerJson,
        Layer.succeed(RpcClient.ConnectionHooks, {
          onConnect: Effect.asVoid(Deferred.succeed(socketOpened, undefined)),
          onDisconnect: Effect.flatMap(lossOfSocket, (reason) =>
            Effect.asVoid(Deferred.fail(socketLost, reason))
          )
        })
      ])
    )
    yield* Effect.sleep(PING_INTERVAL_MS).pipe(
      Effect.repeat({ until: () => silence.isLostAtBeat() }),
      Effect.andThen(lossOfSocket),
      Effect.flatMap((reason) => Deferred.fail(socketLost, reason)),
      Effect.forkScoped
    )
    const services = yield* Layer.build(protocol).pipe(Effect.withSpan("environment.websocket.connect"))
    const { client, end } = yield* clientThatEnds(Context.get(services, RpcClient.Protocol), silence)

    let replay: ServerConfigReplay | undefined
    const revisions = yield* PubSub.sliding<ServerConfigRevision>(REPLAY_WINDOW)
    const recording = yield* Semaphore.make(1)
    const record = (event: ServerConfigStreamEvent) =>
      recording.withPermit(
        Effect.gen(function* () {
          const next = advanceReplay(replay, event)
          if (next === undefined) return
          replay = next
          yield* PubSub.publish(revisions, { event, replay: next })
          if (event.type === "snapshot") yield* Deferred.succeed(firstSnapshot, event.config)
        })
      )

    const subscriptionEnded = new ConnectionTransientError({
      reason: "remote-unavailable",
      detail: `${label} config subscription ended.`
    })
    yield* client[WS_METHODS.subscribeServerConfig](ownInput).pipe(
      Stream.runForEach(record),
      Effect.matchCauseEffect({
        onSuccess: () =>
          Effect.andThen(
            Deferred.succeed(configEnded, undefined),
            Deferred.fail(configClosed, subscriptionEnded)
          ),
        onFailure: (cause) =>
          Cause.hasInterruptsOnly(cause)
            ? Effect.void
            : Effect.andThen(
                Deferred.failCause(configEnded, cause),
                Deferred.failCause(configClosed, Cause.map(cause, toConnectionError))
              )
      }),
      Effect.forkScoped
    )

    // A recorded snapshot counts even if the stream has ended since.
    const initialConfig = Effect.suspend(() =>
      Deferred.isDoneUnsafe(firstSnapshot)
        ? Deferred.await(firstSnapshot)
        : Effect.raceFirst(
            Deferred.await(firstSnapshot),
            Deferred.await(configEnded).pipe(
              Effect.mapError(toConnectionError),
              Effect.andThen(Effect.fail(subscriptionEnded))
            )
          )
    ).pipe(Effect.withSpan("environment.initialSync"))

    const getConfig = Effect.suspend(() => client[WS_METHODS.serverGetConfig]({})).pipe(
      Effect.mapError(toConnectionError)
    )

    const replayed = Stream.unwrap(
      Effect.gen(function* () {
        // Subscribed before the state is read: nothing falls between the two.
        const live = yield* PubSub.subscribe(revisions)
        yield* Effect.raceFirst(Deferred.await(firstSnapshot), Deferred.await(configEnded))
        const start = replay
        if (start === undefined) return Stream.empty
        let delivered = start.revision
        const following = Stream.fromSubscription(live).pipe(
          Stream.filter((item) => item.replay.revision > start.revision),
          Stream.flatMap((item) => {
            const missedNone = item.replay.revision === delivered + 1
            delivered = item.replay.revision
            return missedNone
              ? Stream.succeed(item.event)
              : Stream.fromIterable(serverConfigReplayEvents(item.replay))
          }),
          Stream.interruptWhen(Deferred.await(configEnded))
        )
        return Stream.concat(Stream.fromIterable(serverConfigReplayEvents(start)), following)
      })
    ).pipe(
      Stream.catchCause((cause) =>
        Cause.hasInterruptsOnly(cause)
          ? Stream.failCause(cause)
          : Stream.fail(
              new RpcClientError({
                reason: new RpcClientDefect({ message: `${label} config subscription failed.`, cause })
              })
            )
      )
    )

    // Added last, so that it comes before anything is closed.
    yield* Effect.addFinalizer(() => end)

    const session: RpcSession = {
      client,
      initialConfig,
      subscribeServerConfig: (input) =>
        Equal.equals(input, ownInput) ? replayed : client[WS_METHODS.subscribeServerConfig](input),
      refreshServerConfig: getConfig.pipe(
        Effect.flatMap((config) => record({ version: 1, type: "snapshot", config })),
        Effect.withSpan("clientRuntime.connection.rpcSession.refreshServerConfig")
      ),
      ready: Effect.raceFirst(
        Effect.andThen(Deferred.await(socketOpened), Effect.asVoid(initialConfig)),
        Deferred.await(socketLost)
      ),
      probe: initialConfig.pipe(
        Effect.flatMap((config) =>
          config.environment.capabilities.connectionProbe === true
            ? Effect.mapError(client[WS_METHODS.serverProbe]({}), toConnectionError)
            : getConfig
        ),
        Effect.asVoid,
        Effect.withSpan("clientRuntime.connection.rpcSession.probe")
      ),
      closed: Effect.raceFirst(Deferred.await(socketLost), Deferred.await(configClosed))
    }
    return session
  })

  return RpcSessionFactory.of({ connect })
})
