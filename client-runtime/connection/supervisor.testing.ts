import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { RpcSession } from "../rpc/sessionFactory.ts"
import { AVAILABLE_CONNECTION_STATE, type ConnectionState, type NetworkStatus } from "./connectionState.ts"
import type { PreparedConnection } from "./preparedConnection.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"
import { type CatalogStatus, EnvironmentNotRegisteredError, EnvironmentRegistry } from "./registry.ts"
import { EnvironmentSupervisor } from "./supervisor.ts"
import { BearerConnectionTarget } from "./targets.ts"

/** One registered computer whose connection the test moves by hand, in the order in which a supervisor does. */
export const connectionOf = Effect.fnUntraced(function* (name: string, label: string) {
  const environmentId = EnvironmentId.make(name)
  const target = BearerConnectionTarget.make({
    environmentId,
    label,
    connectionId: `bearer:${name}`
  })
  const state = yield* SubscriptionRef.make<ConnectionState>({
    ...AVAILABLE_CONNECTION_STATE,
    phase: "connecting"
  })
  const session = yield* SubscriptionRef.make(Option.none<RpcSession>())
  const prepared = yield* SubscriptionRef.make(Option.none<PreparedConnection>())
  const supervisor = EnvironmentSupervisor.of({
    target,
    state,
    session,
    prepared,
    connect: Effect.void,
    disconnect: Effect.void,
    retryNow: Effect.void
  })
  let removed = false
  const known = (id: EnvironmentId) => id === environmentId && !removed
  const registry = Layer.mock(EnvironmentRegistry, {
    entries: yield* SubscriptionRef.make<ReadonlyMap<EnvironmentId, ConnectionCatalogEntry>>(
      new Map([[environmentId, { target }]])
    ),
    catalogStatus: yield* SubscriptionRef.make<CatalogStatus>("ready"),
    networkStatus: yield* SubscriptionRef.make<NetworkStatus>("online"),
    run: (id, operation) =>
      known(id)
        ? Effect.provideService(operation, EnvironmentSupervisor, supervisor)
        : Effect.fail(new EnvironmentNotRegisteredError({ environmentId: id })),
    runStream: (id, stream) =>
      known(id)
        ? Stream.provideService(stream, EnvironmentSupervisor, supervisor)
        : Stream.fail(new EnvironmentNotRegisteredError({ environmentId: id })),
    stateChanges: (id) => (known(id) ? SubscriptionRef.changes(state) : Stream.never),
    retryNow: () => Effect.void,
    whileRegistered: (id, operation) =>
      Effect.suspend(() => (known(id) ? Effect.asSome(operation) : Effect.succeedNone)),
    followStream: (id, stream) =>
      known(id) ? Stream.provideService(stream, EnvironmentSupervisor, supervisor) : Stream.never
  })
  const publish = (change: Partial<ConnectionState>) =>
    SubscriptionRef.update(state, (current) => ({ ...current, ...change }))
  return {
    environmentId,
    supervisor,
    registry,
    removed: Effect.sync(() => void (removed = true)),
    connected: (open: RpcSession) =>
      Effect.andThen(SubscriptionRef.set(session, Option.some(open)), publish({ phase: "connected" })),
    lost: (change: Partial<ConnectionState>) =>
      Effect.andThen(SubscriptionRef.set(session, Option.none()), publish(change))
  }
})

export const connectionByHand = connectionOf("office", "办公室电脑")
