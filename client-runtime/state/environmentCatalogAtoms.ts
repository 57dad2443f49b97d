import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { AVAILABLE_CONNECTION_STATE } from "../connection/connectionState.ts"
import type { ConnectionCatalogEntry, ConnectionRegistration } from "../connection/registrations.ts"
import { EnvironmentRegistry } from "../connection/registry.ts"
import { EnvironmentSupervisor } from "../connection/supervisor.ts"
import { createRuntimeCommand } from "./commands.ts"
import { createAtomCommandScheduler } from "./commandScheduler.ts"
import { type ConnectionRuntime, followStreamInEnvironment } from "./environmentCells.ts"

/** The paired computers, in the order in which they were added. */
export interface EnvironmentCatalog {
  /**
   * False until the saved computers have been read. What was paired since is there all the same, but nobody can say of a missing
   * computer that it was removed.
   */
  readonly isReady: boolean
  readonly entries: ReadonlyMap<EnvironmentId, ConnectionCatalogEntry>
}

const EMPTY_CATALOG: EnvironmentCatalog = Object.freeze({ isReady: false, entries: new Map() })

const catalogChanges = Stream.unwrap(
  Effect.map(EnvironmentRegistry, ({ catalogStatus, entries }) =>
    Stream.zipLatestWith(
      SubscriptionRef.changes(entries),
      SubscriptionRef.changes(catalogStatus),
      (current, status): EnvironmentCatalog => ({ isReady: status === "ready", entries: current })
    ).pipe(Stream.changesWith((a, b) => a.isReady === b.isReady && a.entries === b.entries))
  )
)

export const createEnvironmentCatalogAtoms = <R, ER>(runtime: ConnectionRuntime<R, ER>) => {
  const catalogAtom = runtime.atom(() => catalogChanges, { initialValue: EMPTY_CATALOG })
  const networkStatusAtom = runtime.atom(
    () =>
      Stream.unwrap(
        Effect.map(EnvironmentRegistry, ({ networkStatus }) => SubscriptionRef.changes(networkStatus))
      ),
    { initialValue: "unknown" as const }
  )

  // One queue for all: a computer that is removed twice, or while it is registered, ends as the last call wants it.
  const scheduler = createAtomCommandScheduler()
  const command = <Input, A, E>(
    name: string,
    run: (registry: EnvironmentRegistry["Service"], input: Input) => Effect.Effect<A, E>
  ) =>
    createRuntimeCommand(runtime, {
      label: `environment-catalog:${name}`,
      scheduler,
      concurrency: { mode: "serial", key: () => "environment-catalog" },
      execute: (input: Input) => Effect.flatMap(EnvironmentRegistry, (registry) => run(registry, input))
    })

  return {
    catalogAtom,
    catalogValueAtom: Atom.make((get) => AsyncResult.getOrElse(get(catalogAtom), () => EMPTY_CATALOG)).pipe(
      Atom.withLabel("environment-catalog-value")
    ),
    networkStatusAtom,
    networkStatusValueAtom: Atom.make((get) =>
      AsyncResult.getOrElse(get(networkStatusAtom), () => "unknown" as const)
    ).pipe(Atom.withLabel("environment-network-status-value")),
    stateAtom: Atom.family((environmentId: EnvironmentId) =>
      runtime.atom(
        () =>
          followStreamInEnvironment(
            environmentId,
            Stream.unwrap(Effect.map(EnvironmentSupervisor, ({ state }) => SubscriptionRef.changes(state)))
          ),
        { initialValue: AVAILABLE_CONNECTION_STATE }
      )
    ),
    register: command("register", (registry, registration: ConnectionRegistration) =>
      registry.register(registration)
    ),
    remove: command("remove", (registry, environmentId: EnvironmentId) => registry.remove(environmentId)),
    removeRelayEnvironments: command("remove-relay-environments", (registry) =>
      registry.removeRelayEnvironments()
    ),
    retryNow: command("retry-now", (registry, environmentId: EnvironmentId) =>
      registry.retryNow(environmentId)
    )
  }
}
