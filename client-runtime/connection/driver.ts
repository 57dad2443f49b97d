import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import type * as Scope from "effect/Scope"
import { type RpcSession, RpcSessionFactory } from "../rpc/sessionFactory.ts"
import type { ConnectionError } from "./errors.ts"
import type { ConnectionProgress, PreparedConnection } from "./preparedConnection.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"
import { ConnectionResolver } from "./resolver.ts"

interface EstablishedConnection {
  readonly prepared: PreparedConnection
  readonly session: RpcSession
}

/** Carries out one connection attempt. The session belongs to the scope that `connect` runs in. */
export class ConnectionDriver extends Context.Service<
  ConnectionDriver,
  {
    readonly connect: (
      entry: ConnectionCatalogEntry,
      reportProgress: (progress: ConnectionProgress) => Effect.Effect<void>
    ) => Effect.Effect<EstablishedConnection, ConnectionError, Scope.Scope>
  }
>()("@quarnix/client-runtime/connection/driver/ConnectionDriver") {}

export const make = Effect.gen(function* () {
  const resolver = yield* ConnectionResolver
  const sessions = yield* RpcSessionFactory
  return ConnectionDriver.of({
    connect: Effect.fn("ConnectionDriver.connect")(function* (entry, reportProgress) {
      yield* Effect.annotateCurrentSpan({
        "connection.environment.id": entry.target.environmentId,
        "connection.target.kind": entry.target._tag
      })
      yield* reportProgress({ stage: "preparing" })
      const prepared = yield* resolver.prepare(entry)
      yield* reportProgress({ stage: "opening", prepared })
      const session = yield* sessions.connect(prepared)
      yield* reportProgress({ stage: "synchronizing", prepared })
      yield* session.ready
      return { prepared, session }
    })
  })
})

export const layer = Layer.effect(ConnectionDriver, make)
