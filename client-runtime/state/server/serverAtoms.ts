import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { createAtomCommandScheduler } from "../commandScheduler.ts"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"
import { type ConnectionRuntime, followStreamInEnvironment } from "../environmentCells.ts"
import { createServerCommands } from "./serverCommands.ts"
import {
  makeEnvironmentServerConfigState,
  resolveServerConfigValue,
  type ServerConfigFlags
} from "./serverConfigState.ts"
import { createServerQueries } from "./serverQueries.ts"
import { createServerUpdateAtoms } from "./serverUpdateAtoms.ts"
import { makeEnvironmentServerWelcomeState, resolveServerWelcomeState } from "./serverWelcome.ts"

const IDLE_MS = 300_000

interface OfEnvironment {
  readonly environmentId: EnvironmentId
}

const NO_CONFIG = Atom.make((): ServerConfig | null => null).pipe(
  Atom.withLabel("environment-data:server:config:empty")
)

/** What each computer's server says of itself, and all that can be asked of it. */
export const createServerEnvironmentAtoms = <R, ER>(
  runtime: ConnectionRuntime<R | EnvironmentCacheStore, ER>,
  options: ServerConfigFlags & {
    readonly initialConfigValueAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerConfig | null>
  }
) => {
  const { initialConfigValueAtom, ...flags } = options
  const serverChanges = createAtomCommandScheduler()

  const projections = Atom.family((environmentId: EnvironmentId) =>
    runtime
      .atom(() =>
        followStreamInEnvironment(
          environmentId,
          Stream.unwrap(Effect.map(makeEnvironmentServerConfigState(flags), SubscriptionRef.changes))
        ).pipe(
          Stream.filter(Option.isSome),
          Stream.map(({ value }) => value)
        )
      )
      .pipe(
        Atom.setIdleTTL(IDLE_MS),
        Atom.withLabel(`environment-data:server:config-projection:${environmentId}`)
      )
  )
  const configs = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) =>
      resolveServerConfigValue(
        AsyncResult.getOrElse(get(projections(environmentId)), () => null),
        get(initialConfigValueAtom(environmentId))
      )
    ).pipe(Atom.withLabel(`environment-data:server:config:${environmentId}`))
  )
  const configValueAtom = (environmentId: EnvironmentId | null) =>
    environmentId === null ? NO_CONFIG : configs(environmentId)

  const settingsValueAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => get(configs(environmentId))?.settings ?? null).pipe(
      Atom.withLabel(`environment-data:server:settings:${environmentId}`)
    )
  )

  const welcomeStates = Atom.family((environmentId: EnvironmentId) =>
    runtime
      .atom(
        () =>
          followStreamInEnvironment(
            environmentId,
            Stream.unwrap(Effect.map(makeEnvironmentServerWelcomeState, SubscriptionRef.changes))
          ).pipe(Stream.map(resolveServerWelcomeState)),
        { initialValue: null }
      )
      .pipe(
        Atom.setIdleTTL(IDLE_MS),
        Atom.withLabel(`environment-data:server:welcome-state:${environmentId}`)
      )
  )
  const welcomes = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => {
      const result = get(welcomeStates(environmentId))
      if (!AsyncResult.isSuccess(result)) return result
      const { timestamp, value, waiting } = result
      return value === null
        ? AsyncResult.initial<never, never>(waiting)
        : AsyncResult.success(value, { waiting, timestamp })
    }).pipe(Atom.withLabel(`environment-data:server:welcome:${environmentId}`))
  )

  return {
    configProjection: ({ environmentId }: OfEnvironment) => projections(environmentId),
    configValueAtom,
    settingsValueAtom,
    providersValueAtom: Atom.family((environmentId: EnvironmentId) =>
      Atom.make((get) => get(configs(environmentId))?.providers ?? null).pipe(
        Atom.withLabel(`environment-data:server:providers:${environmentId}`)
      )
    ),
    welcome: ({ environmentId }: OfEnvironment) => welcomes(environmentId),
    ...createServerQueries(runtime, settingsValueAtom),
    ...createServerCommands(runtime, serverChanges),
    ...createServerUpdateAtoms(runtime, { configValueAtom, serverChanges })
  }
}

type ServerConfigs = ReadonlyMap<EnvironmentId, ServerConfig>

const configsEqual = (a: ServerConfigs, b: ServerConfigs) =>
  a.size === b.size && [...a].every(([environmentId, config]) => b.get(environmentId) === config)

/** The configurations of all paired computers that have told theirs. */
export const createEnvironmentServerConfigsAtom = ({
  catalogValueAtom,
  serverConfigValueAtom
}: {
  readonly catalogValueAtom: Atom.Atom<EnvironmentCatalog>
  readonly serverConfigValueAtom: (environmentId: EnvironmentId) => Atom.Atom<ServerConfig | null>
}): Atom.Atom<ServerConfigs> =>
  Atom.make((get): ServerConfigs => {
    const configs = new Map<EnvironmentId, ServerConfig>()
    for (const environmentId of get(catalogValueAtom).entries.keys()) {
      const config = get(serverConfigValueAtom(environmentId))
      if (config !== null) configs.set(environmentId, config)
    }
    return configs
  }).pipe(Atom.withEquality(configsEqual), Atom.withLabel("environment-server-configs"))
