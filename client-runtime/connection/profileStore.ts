import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type * as Option from "effect/Option"
import type { ConnectionTransientError } from "./errors.ts"
import type { ConnectionProfile } from "./targets.ts"

/** Profiles by their own `connectionId`. */
export class ConnectionProfileStore extends Context.Service<
  ConnectionProfileStore,
  {
    readonly get: (
      connectionId: string
    ) => Effect.Effect<Option.Option<ConnectionProfile>, ConnectionTransientError>
    readonly put: (profile: ConnectionProfile) => Effect.Effect<void, ConnectionTransientError>
    readonly remove: (connectionId: string) => Effect.Effect<void, ConnectionTransientError>
  }
>()("@quarnix/client-runtime/connection/profileStore/ConnectionProfileStore") {}

export const make = (implementation: ConnectionProfileStore["Service"]) =>
  ConnectionProfileStore.of(implementation)
