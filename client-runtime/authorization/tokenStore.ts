import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import type * as Option from "effect/Option"
import type { ConnectionTransientError } from "../connection/errors.ts"
import type { RemoteDpopAccessToken } from "./remoteDpopAccessToken.ts"

/** Keeps one access token for each computer. */
export class RemoteDpopAccessTokenStore extends Context.Service<
  RemoteDpopAccessTokenStore,
  {
    readonly get: (
      environmentId: EnvironmentId
    ) => Effect.Effect<Option.Option<RemoteDpopAccessToken>, ConnectionTransientError>
    readonly put: (token: RemoteDpopAccessToken) => Effect.Effect<void, ConnectionTransientError>
    readonly remove: (environmentId: EnvironmentId) => Effect.Effect<void, ConnectionTransientError>
  }
>()("@quarnix/client-runtime/authorization/tokenStore/RemoteDpopAccessTokenStore") {}

export const make = (implementation: RemoteDpopAccessTokenStore["Service"]) =>
  RemoteDpopAccessTokenStore.of(implementation)

export const layer = (implementation: RemoteDpopAccessTokenStore["Service"]) =>
  Layer.succeed(RemoteDpopAccessTokenStore, implementation)
