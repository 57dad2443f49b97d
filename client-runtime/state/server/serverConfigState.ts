import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { withholdSecrets } from "@quarnix/contracts/settings/withheldSecrets"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { EnvironmentRegistry } from "../../connection/registry.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { currentSession, type MethodInput, subscribe } from "../../rpc/environmentRpc.ts"
import {
  applyServerConfigProjection,
  type ServerConfigProjection,
  withoutEnvironmentThemes
} from "../../rpc/serverConfigProjection.ts"
import { writeWhenQuiet } from "../cacheWrites.ts"
import { forkFollower } from "../forkFollower.ts"

export type ServerConfigFlags = MethodInput<typeof WS_METHODS.subscribeServerConfig>

const fromCache = (cached: ServerConfig): ServerConfigProjection => {
  const config = withoutEnvironmentThemes(cached)
  return { config, latestEvent: { version: 1, type: "snapshot", config }, source: "cache" }
}

/**
 * Follows what a computer says of itself and keeps it for the next start, without the secrets in its settings. What
 * was not written when the scope closes is written then.
 */
export const makeEnvironmentServerConfigState = Effect.fn("EnvironmentServerConfigState.make")(function* (
  flags: ServerConfigFlags
) {
  const { environmentId } = (yield* EnvironmentSupervisor).target
  const registry = yield* EnvironmentRegistry
  const cache = yield* EnvironmentCacheStore
  const warn = logWarningOf({ environmentId })

  const cached = yield* cache.loadServerConfig(environmentId).pipe(
    Effect.map(Option.map(fromCache)),
    Effect.catch((error) =>
      Effect.as(warn("Could not load cached server configuration.")(error), Option.none())
    )
  )
  const state = yield* SubscriptionRef.make<Option.Option<ServerConfigProjection>>(cached)

  let pending: ServerConfig | undefined
  const persistPending = Effect.suspend(() => {
    const config = pending
    if (config === undefined) return Effect.void
    const stored = withholdSecrets(withoutEnvironmentThemes(config))
    return registry.whileRegistered(environmentId, cache.saveServerConfig(environmentId, stored)).pipe(
      Effect.map(() => {
        // A newer configuration may have arrived while this one was written.
        if (pending === config) pending = undefined
      }),
      Effect.catch(warn("Could not persist cached server configuration."))
    )
  }).pipe(Effect.withSpan("EnvironmentServerConfigState.persistPending"))
  const persist = yield* writeWhenQuiet(() => persistPending)

  yield* subscribe(WS_METHODS.subscribeServerConfig, flags).pipe(
    Stream.runForEach((event) => {
      const current = Option.getOrUndefined(SubscriptionRef.getUnsafe(state))
      const next = applyServerConfigProjection(current, event)
      if (next === undefined) return Effect.void
      pending = next.config
      return Effect.andThen(SubscriptionRef.set(state, Option.some(next)), persist(undefined))
    }),
    forkFollower(warn("Stopped following the server configuration."))
  )
  yield* Effect.addFinalizer(() => persistPending)
  return state
})

/**
 * The configuration to show: the live one, unless it is from before an update of the server. Then the first one of the
 * present session, and last the cached one.
 */
export const resolveServerConfigValue = (
  projection: ServerConfigProjection | null,
  initialConfig: ServerConfig | null
): ServerConfig | null => {
  const isCurrent =
    projection?.source === "live" &&
    (initialConfig === null ||
      projection.config.environment.serverVersion === initialConfig.environment.serverVersion)
  return isCurrent ? projection.config : (initialConfig ?? projection?.config ?? null)
}

const SERVER_CONFIG_REFRESH_TIMEOUT = "8 seconds"

/** Asks the computer for its configuration again. The answer reaches everything that follows it. */
export const refreshServerConfig = Effect.flatMap(currentSession, (session) =>
  Effect.timeout(session.refreshServerConfig, SERVER_CONFIG_REFRESH_TIMEOUT)
).pipe(Effect.withSpan("EnvironmentServerConfig.refresh"))
