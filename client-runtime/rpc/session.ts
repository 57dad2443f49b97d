import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Context from "effect/Context"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Equal from "effect/Equal"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as RpcClient from "effect/rpc/RpcClient"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import * as Schedule from "effect/Schedule"
import * as Socket from "effect/socket/Socket"
import {
  ConnectionBlockedError,
  type ConnectionError,
  ConnectionTransientError,
  withNetworkHint
} from "../connection/errors.ts"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import { ConnectionReplacementLatch } from "../connection/replacementLatch.ts"
import { clientThatEnds, type ConfigInput, type ConfigStreamError } from "./endingClient.ts"
import { followServerConfig } from "./followServerConfig.ts"
import { gapWatch, isAfterGap, startingAnew } from "./gaps.ts"
import { type RpcSession, RpcSessionFactory, type RpcSessionOptions } from "./sessionFactory.ts"
import { silenceWatch } from "./silence.ts"

/** A computer is given this long to accept a socket. */
const OPEN_TIMEOUT_MS = 15_000

const PING_INTERVAL_MS = 5_000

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

export const make = Effect.fn("RpcSessionFactory.make")(function* (options: RpcSessionOptions = {}) {
  const webSocketConstructor = yield* Socket.WebSocketConstructor
  const latch = yield* Effect.serviceOption(ConnectionReplacementLatch)
  const ownInput = configInput(options)

  /** Opens a socket that never reconnects: once it is lost, everything that is still to be sent fails at once. */
  const openOnce = (url: string, onFrame: (frame: Socket.WebSocketEvent) => void) =>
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
    const gaps = yield* gapWatch
    const onFrame = (frame: Socket.WebSocketEvent) => {
      silence.hear()
      if (isAfterGap(frame)) gaps.see()
    }
    const protocol = RpcClient.layerProtocolSocket({
      pingInterval: PING_INTERVAL_MS,
      pingTimeout: Infinity,
      retryTransientErrors: false,
      retryPolicy: Schedule.recurs(0)
    }).pipe(
      Layer.provide([
        Layer.effect(Socket.Socket, openOnce(prepared.socketUrl, onFrame)),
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

    const config = yield* followServerConfig(
      startingAnew(gaps.gap, client[WS_METHODS.subscribeServerConfig](ownInput)),
      label,
      toConnectionError
    )
    const getConfig = Effect.suspend(() => client[WS_METHODS.serverGetConfig]({})).pipe(
      Effect.mapError(toConnectionError)
    )

    // This finalizer is added last, so that it runs first: calls that still wait have to fail before anything is closed.
    yield* Effect.addFinalizer(() => end)

    const session: RpcSession = {
      client,
      initialConfig: config.initialConfig,
      subscribeServerConfig: (input) =>
        Equal.equals(input, ownInput) ? config.replayed : client[WS_METHODS.subscribeServerConfig](input),
      refreshServerConfig: getConfig.pipe(
        Effect.flatMap((said) => config.record({ version: 1, type: "snapshot", config: said })),
        Effect.withSpan("clientRuntime.connection.rpcSession.refreshServerConfig")
      ),
      ready: Effect.raceFirst(
        Effect.andThen(Deferred.await(socketOpened), Effect.asVoid(config.initialConfig)),
        Deferred.await(socketLost)
      ),
      probe: config.initialConfig.pipe(
        Effect.flatMap(({ environment }) =>
          environment.capabilities.connectionProbe === true
            ? Effect.mapError(client[WS_METHODS.serverProbe]({}), toConnectionError)
            : getConfig
        ),
        Effect.asVoid,
        Effect.withSpan("clientRuntime.connection.rpcSession.probe")
      ),
      gap: gaps.gap,
      closed: Effect.raceFirst(Deferred.await(socketLost), config.closed)
    }
    return session
  })

  return RpcSessionFactory.of({ connect })
})
