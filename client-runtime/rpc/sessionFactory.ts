import type { ServerConfig, ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import type * as Scope from "effect/Scope"
import * as Socket from "effect/socket/Socket"
import type * as Stream from "effect/Stream"
import type { ConnectionError } from "../connection/errors.ts"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import type { ConfigInput, ConfigStreamError, WsRpcProtocolClient } from "./endingClient.ts"

/** One socket to a computer. Its operations can be run any number of times. */
export interface RpcSession {
  readonly client: WsRpcProtocolClient
  /** The first configuration of the session. */
  readonly initialConfig: Effect.Effect<ServerConfig, ConnectionError>
  /** With the session's own input all subscribers share one call, and late ones are first told what they missed. */
  readonly subscribeServerConfig: (
    input: ConfigInput
  ) => Stream.Stream<ServerConfigStreamEvent, ConfigStreamError>
  readonly refreshServerConfig: Effect.Effect<void, ConnectionError>
  /** Succeeds once the socket is open and the computer's first configuration has arrived. */
  readonly ready: Effect.Effect<void, ConnectionError>
  /** One cheap round trip, to check that the computer answers. */
  readonly probe: Effect.Effect<void, ConnectionError>
  /** Completes when messages of the computer may be missing. Not every gap is reported: see `gapWatch`. */
  readonly gap: Effect.Effect<void>
  /** Never succeeds: fails with the reason once the session is over. */
  readonly closed: Effect.Effect<never, ConnectionError>
}

export class RpcSessionFactory extends Context.Service<
  RpcSessionFactory,
  {
    /** Returns before the socket is open. The session lives in the caller's scope and never reopens its socket. */
    readonly connect: (prepared: PreparedConnection) => Effect.Effect<RpcSession, never, Scope.Scope>
  }
>()("@quarnix/client-runtime/rpc/session/RpcSessionFactory") {}

export interface RpcSessionOptions {
  readonly environmentThemes?: boolean
  readonly usageLimitSources?: boolean
  readonly usageLimitsCommand?: boolean
}

/** What speaks over the socket is loaded with the first connection: no screen waits for it. */
export const layerWithOptions = (options: RpcSessionOptions) =>
  Layer.effect(
    RpcSessionFactory,
    Effect.gen(function* () {
      const services = yield* Effect.context<Socket.WebSocketConstructor>()
      const factory = yield* Effect.cached(
        Effect.flatMap(
          Effect.promise(() => import("./session.ts")),
          ({ make }) => Effect.provideContext(make(options), services)
        )
      )
      return RpcSessionFactory.of({
        connect: (prepared) => Effect.flatMap(factory, ({ connect }) => connect(prepared))
      })
    })
  )
