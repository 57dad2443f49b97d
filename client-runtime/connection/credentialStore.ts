import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type * as Option from "effect/Option"
import type { ConnectionTransientError } from "./errors.ts"
import type { ConnectionCredential } from "./targets.ts"

export class ConnectionCredentialStore extends Context.Service<
  ConnectionCredentialStore,
  {
    readonly get: (
      connectionId: string
    ) => Effect.Effect<Option.Option<ConnectionCredential>, ConnectionTransientError>
    readonly put: (
      connectionId: string,
      credential: ConnectionCredential
    ) => Effect.Effect<void, ConnectionTransientError>
    readonly remove: (connectionId: string) => Effect.Effect<void, ConnectionTransientError>
  }
>()("@quarnix/client-runtime/connection/credentialStore/ConnectionCredentialStore") {}

export const make = (implementation: ConnectionCredentialStore["Service"]) =>
  ConnectionCredentialStore.of(implementation)
