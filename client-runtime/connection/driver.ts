import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type * as Scope from "effect/Scope"
import type { RpcSession } from "../rpc/session.ts"
import type { ConnectionError } from "./errors.ts"
import type { ConnectionProgress, PreparedConnection } from "./preparedConnection.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"

export interface EstablishedConnection {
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
