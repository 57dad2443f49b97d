import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Equal from "effect/Equal"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as RcMap from "effect/RcMap"
import * as Schema from "effect/Schema"
import * as Scope from "effect/Scope"
import * as Semaphore from "effect/Semaphore"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { SshEnvironmentGateway } from "../platform/capabilities.ts"
import {
  type ConnectionPersistenceError,
  ConnectionRegistrationStore,
  ConnectionTargetStore,
  EnvironmentCacheStore,
  EnvironmentOwnedDataCleanup
} from "../platform/persistence.ts"
import type { ConnectionState, NetworkStatus } from "./connectionState.ts"
import { Connectivity } from "./connectivity.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { ConnectionDriver } from "./driver.ts"
import type { ConnectionTransientError } from "./errors.ts"
import { ConnectionProfileStore } from "./profileStore.ts"
import {
  type ConnectionCatalogEntry,
  type ConnectionRegistration,
  connectionRegistrationCatalogEntry,
  type PlatformConnectionRegistration
} from "./registrations.ts"
import { EnvironmentSupervisor, make as makeSupervisor, retryDelayMs } from "./supervisor.ts"
import type { ConnectionTarget, PersistedConnectionTarget } from "./targets.ts"
import { ConnectionWakeups } from "./wakeups.ts"

export class EnvironmentNotRegisteredError extends Schema.TaggedError<EnvironmentNotRegisteredError>()(
  "EnvironmentNotRegisteredError",
  { environmentId: EnvironmentId }
) {
  override get message() {
    return `Environment ${this.environmentId} is not registered.`
  }
}

export class PlatformEnvironmentRemovalError extends Schema.TaggedError<PlatformEnvironmentRemovalError>()(
  "PlatformEnvironmentRemovalError",
  { environmentId: EnvironmentId }
) {
  override get message() {
    return `Platform-managed environment ${this.environmentId} cannot be removed.`
  }
}

type StoreError = ConnectionPersistenceError | ConnectionTransientError

/** Whether the saved computers could be read. Until they are, `entries` holds only what was added since. */
export type CatalogStatus = "ready" | "unreadable"

/**
 * Owns the computers that the app knows, and their supervisors. `run` and the like give an operation the
 * `EnvironmentSupervisor` of one computer. The first use of a computer connects it.
 */
export class EnvironmentRegistry extends Context.Service<
  EnvironmentRegistry,
  {
    readonly entries: SubscriptionRef.SubscriptionRef<ReadonlyMap<EnvironmentId, ConnectionCatalogEntry>>
    readonly catalogStatus: SubscriptionRef.SubscriptionRef<CatalogStatus>
    readonly networkStatus: SubscriptionRef.SubscriptionRef<NetworkStatus>
    /** Connects every saved computer. Only the first call does anything. */
    readonly start: Effect.Effect<void>
    /** Adds or replaces a computer; its connection starts over even if nothing changed. */
    readonly register: (registration: ConnectionRegistration) => Effect.Effect<void, StoreError>
    readonly registerPlatform: (registration: PlatformConnectionRegistration) => Effect.Effect<void>
    /** Makes the platform's computers exactly these. */
    readonly reconcilePlatform: (
      registrations: ReadonlyArray<PlatformConnectionRegistration>
    ) => Effect.Effect<void>
    readonly remove: (
      environmentId: EnvironmentId
    ) => Effect.Effect<void, StoreError | EnvironmentNotRegisteredError | PlatformEnvironmentRemovalError>
    readonly removeRelayEnvironments: () => Effect.Effect<void, StoreError | PlatformEnvironmentRemovalError>
    readonly retryNow: (environmentId: EnvironmentId) => Effect.Effect<void>
    readonly state: (
      environmentId: EnvironmentId
    ) => Effect.Effect<ConnectionState, EnvironmentNotRegisteredError>
    readonly stateChanges: (environmentId: EnvironmentId) => Stream.Stream<ConnectionState>
    readonly run: <A, E, R>(
      environmentId: EnvironmentId,
      operation: Effect.Effect<A, E, R>
    ) => Effect.Effect<A, E | EnvironmentNotRegisteredError, Exclude<R, EnvironmentSupervisor>>
    readonly runStream: <A, E, R>(
      environmentId: EnvironmentId,
      stream: Stream.Stream<A, E, R>
    ) => Stream.Stream<A, E | EnvironmentNotRegisteredError, Exclude<R, EnvironmentSupervisor>>
    /**
     * For writing a computer's data, such as its cache. Runs one operation at a time, and none once the computer is
     * removed, so that nothing is written after its data was cleared. Calls to the computer don't wait for the operation.
     * It must make none itself: a removal would wait for ever.
     */
    readonly whileRegistered: <A, E, R>(
      environmentId: EnvironmentId,
      operation: Effect.Effect<A, E, R>
    ) => Effect.Effect<Option.Option<A>, E, R>
    /**
     * A stream from one computer. It goes on when the computer is removed and added again, and is silent in between. It starts
     * anew whenever the computer has a new supervisor, even if nothing else changed.
     */
    readonly followStream: <A, E, R>(
      environmentId: EnvironmentId,
      stream: Stream.Stream<A, E, R>
    ) => Stream.Stream<A, E, Exclude<R, EnvironmentSupervisor>>
  }
>()("@quarnix/client-runtime/connection/registry/EnvironmentRegistry") {}

interface EnvironmentRuntime {
  readonly entry: ConnectionCatalogEntry
  readonly supervisor: EnvironmentSupervisor["Service"]
  readonly scope: Scope.Closeable
}

const warn = (message: string, environmentId: EnvironmentId) => logWarningOf({ environmentId })(message)

/** One lock for each computer. They outlive the registry, because a change that has begun does too. */
const makeLocks = Effect.gen(function* () {
  const locks = yield* RcMap.make({ lookup: (_: EnvironmentId) => Semaphore.make(1) }).pipe(
    Scope.provide(yield* Scope.make())
  )
  return <A, E, R>(environmentId: EnvironmentId, action: Effect.Effect<A, E, R>) =>
    Effect.scoped(Effect.flatMap(RcMap.get(locks, environmentId), (lock) => lock.withPermit(action)))
})

export const make = Effect.gen(function* () {
  const targets = yield* ConnectionTargetStore
  const registrations = yield* ConnectionRegistrationStore
  const profiles = yield* ConnectionProfileStore
  const credentials = yield* ConnectionCredentialStore
  const cache = yield* EnvironmentCacheStore
  const ownedData = yield* EnvironmentOwnedDataCleanup
  const ssh = yield* SshEnvironmentGateway
  const connectivity = yield* Connectivity
  const supervisorServices = yield* Effect.context<ConnectionDriver | Connectivity | ConnectionWakeups>()

  const scope = yield* Effect.scope
  const entries = yield* SubscriptionRef.make<ReadonlyMap<EnvironmentId, ConnectionCatalogEntry>>(new Map())
  const catalogStatus = yield* SubscriptionRef.make<CatalogStatus>("ready")
  const networkStatus = yield* SubscriptionRef.make(yield* connectivity.status)
  const runtimes = new Map<EnvironmentId, EnvironmentRuntime>()
  const platformManaged = new Set<EnvironmentId>()
  const persisted = new Map<EnvironmentId, PersistedConnectionTarget>()
  let started = false

  // Code that reads or changes a computer's entry and supervisor takes its lock. Other computers are not held up.
  const withLock = yield* makeLocks
  // A computer's stored data has a lock of its own, so that calls to the computer do not wait for the disk. Taken last.
  const withDataLock = yield* makeLocks
  /** Finishes a change that has begun, even if the user signs out meanwhile: no computer is left half removed. */
  const changing = <A, E, R>(environmentId: EnvironmentId, action: Effect.Effect<A, E, R>) =>
    withLock(environmentId, Effect.uninterruptible(action))

  const currentEntry = (environmentId: EnvironmentId) =>
    Option.fromUndefinedOr(SubscriptionRef.getUnsafe(entries).get(environmentId))

  const changeEntries = (change: (next: Map<EnvironmentId, ConnectionCatalogEntry>) => void) =>
    SubscriptionRef.update(entries, (current) => {
      const next = new Map(current)
      change(next)
      return next
    })

  const closeRuntime = (environmentId: EnvironmentId) =>
    Effect.suspend(() => {
      const runtime = runtimes.get(environmentId)
      runtimes.delete(environmentId)
      return runtime === undefined ? Effect.void : Scope.close(runtime.scope, Exit.void)
    })

  const openRuntime = (entry: ConnectionCatalogEntry) =>
    Effect.uninterruptible(
      Effect.gen(function* () {
        const own = yield* Scope.fork(scope)
        // The connection is wanted from the start, so that a computer that is about to connect never looks idle.
        const supervisor = yield* makeSupervisor(entry, { initiallyDesired: true }).pipe(
          Effect.provideContext(Context.add(supervisorServices, Scope.Scope, own)),
          Effect.onError(() => Scope.close(own, Exit.void))
        )
        runtimes.set(entry.target.environmentId, { entry, supervisor, scope: own })
        return supervisor
      })
    )

  /** The computer as it is registered now, and the supervisor that runs for it, if there is one. */
  const registered = Effect.fnUntraced(function* (environmentId: EnvironmentId) {
    const entry = currentEntry(environmentId)
    if (Option.isNone(entry)) return yield* new EnvironmentNotRegisteredError({ environmentId })
    const runtime = runtimes.get(environmentId)
    const isOpen = runtime !== undefined && Equal.equals(runtime.entry, entry.value)
    return { entry: entry.value, supervisor: isOpen ? runtime.supervisor : undefined }
  })

  const acquireSupervisor = Effect.fnUntraced(function* (environmentId: EnvironmentId) {
    // Reads without the lock: a removal holds it until all downloads have ended, and they still ask for their next piece.
    const { supervisor } = yield* registered(environmentId)
    if (supervisor !== undefined) return supervisor
    return yield* withLock(
      environmentId,
      Effect.gen(function* () {
        const now = yield* registered(environmentId)
        if (now.supervisor !== undefined) return now.supervisor
        yield* closeRuntime(environmentId)
        return yield* openRuntime(now.entry)
      })
    )
  })

  const installEntry = Effect.fnUntraced(function* (entry: ConnectionCatalogEntry) {
    const { environmentId } = entry.target
    yield* closeRuntime(environmentId)
    yield* changeEntries((next) => next.set(environmentId, entry))
    yield* openRuntime(entry)
  })

  const clearLeftovers = (environmentId: EnvironmentId) =>
    withDataLock(
      environmentId,
      Effect.all(
        [
          Effect.catch(
            cache.clear(environmentId),
            warn("Could not clear cached environment data after removal.", environmentId)
          ),
          ownedData.clear(environmentId)
        ],
        { concurrency: "unbounded", discard: true }
      )
    )

  const savedEntry = (target: PersistedConnectionTarget) =>
    ("connectionId" in target ? profiles.get(target.connectionId) : Effect.succeedNone).pipe(
      Effect.map((profile): ConnectionCatalogEntry =>
        Option.isSome(profile) ? { target, profile: profile.value } : { target }
      )
    )

  const readCatalog = Effect.gen(function* () {
    const saved = yield* targets.list
    const savedEntries = yield* Effect.forEach(saved, savedEntry, { concurrency: "unbounded" })
    yield* changeEntries((next) => {
      const addedSince = [...next]
      next.clear()
      for (const entry of savedEntries) next.set(entry.target.environmentId, entry)
      for (const [environmentId, entry] of addedSince) next.set(environmentId, entry)
    })
    for (const target of saved) {
      if (!persisted.has(target.environmentId)) persisted.set(target.environmentId, target)
    }
    yield* SubscriptionRef.set(catalogStatus, "ready")
  })

  const connectAll = Effect.suspend(() =>
    Effect.forEach(
      [...persisted.keys()],
      (environmentId) => Effect.ignore(acquireSupervisor(environmentId)),
      { concurrency: "unbounded", discard: true }
    )
  )

  // The saved computers are read again after a failure: otherwise the user would have none until the app is started again.
  const readCatalogLater = Effect.gen(function* () {
    for (let failures = 1; ; failures++) {
      yield* Effect.sleep(retryDelayMs(failures))
      if (yield* Effect.isSuccess(readCatalog)) return yield* started ? connectAll : Effect.void
    }
  })

  yield* Effect.catch(
    readCatalog,
    Effect.fnUntraced(function* (error) {
      yield* logWarningOf()("Could not read the saved computers; trying again.")(error)
      yield* SubscriptionRef.set(catalogStatus, "unreadable")
      yield* Effect.forkScoped(readCatalogLater)
    })
  )
  yield* connectivity.changes.pipe(
    Stream.runForEach((status) => SubscriptionRef.set(networkStatus, status)),
    Effect.forkScoped
  )

  const start = Effect.suspend(() => {
    if (started) return Effect.void
    started = true
    return connectAll
  }).pipe(Effect.withSpan("EnvironmentRegistry.start"))

  const register = Effect.fn("EnvironmentRegistry.register")(function* (
    registration: ConnectionRegistration
  ) {
    const entry = connectionRegistrationCatalogEntry(registration)
    const { environmentId } = entry.target
    yield* changing(
      environmentId,
      Effect.gen(function* () {
        if (platformManaged.has(environmentId)) return
        yield* registrations.register(registration)
        persisted.set(environmentId, registration.target)
        yield* installEntry(entry)
      })
    )
  })

  const registerPlatform = Effect.fn("EnvironmentRegistry.registerPlatform")(function* (
    registration: PlatformConnectionRegistration
  ) {
    const entry = connectionRegistrationCatalogEntry(registration)
    const { environmentId } = entry.target
    yield* changing(
      environmentId,
      Effect.gen(function* () {
        platformManaged.add(environmentId)
        if (registration._tag === "BearerConnectionRegistration") {
          yield* Effect.catch(
            credentials.put(registration.target.connectionId, registration.credential),
            warn("Could not store the platform bearer credential.", environmentId)
          )
        }
        const shadowed = persisted.get(environmentId)
        if (shadowed !== undefined) {
          yield* registrations
            .remove(shadowed)
            .pipe(
              Effect.andThen(Effect.sync(() => persisted.delete(environmentId))),
              Effect.catch(
                warn(
                  "Could not remove a persisted registration shadowed by a platform environment.",
                  environmentId
                )
              )
            )
        }
        const runtime = runtimes.get(environmentId)
        if (runtime !== undefined && Equal.equals(runtime.entry, entry)) return
        yield* installEntry(entry)
      })
    )
  })

  const removePlatform = (environmentId: EnvironmentId) =>
    changing(
      environmentId,
      Effect.gen(function* () {
        if (!platformManaged.delete(environmentId)) return
        const entry = currentEntry(environmentId)
        yield* closeRuntime(environmentId)
        yield* changeEntries((next) => next.delete(environmentId))
        if (Option.isSome(entry) && entry.value.target._tag === "BearerConnectionTarget") {
          yield* Effect.catch(
            credentials.remove(entry.value.target.connectionId),
            warn("Could not clear the platform bearer credential.", environmentId)
          )
        }
        yield* clearLeftovers(environmentId)
      })
    )

  const reconcilePlatform = Effect.fn("EnvironmentRegistry.reconcilePlatform")(function* (
    wanted: ReadonlyArray<PlatformConnectionRegistration>
  ) {
    const ids = new Set(wanted.map((registration) => registration.target.environmentId))
    yield* Effect.forEach(
      [...platformManaged].filter((environmentId) => !ids.has(environmentId)),
      removePlatform,
      { discard: true }
    )
    yield* Effect.forEach(wanted, registerPlatform, { discard: true })
  })

  const remove = Effect.fn("EnvironmentRegistry.remove")((environmentId: EnvironmentId) =>
    changing(
      environmentId,
      Effect.gen(function* () {
        if (platformManaged.has(environmentId))
          return yield* new PlatformEnvironmentRemovalError({ environmentId })
        const entry = currentEntry(environmentId)
        if (Option.isNone(entry)) return yield* new EnvironmentNotRegisteredError({ environmentId })
        const { target } = entry.value
        // The profile is read before the registration is removed, because both are removed together.
        const profile = "connectionId" in target ? yield* profiles.get(target.connectionId) : Option.none()
        if (isPersisted(target)) yield* registrations.remove(target)
        persisted.delete(environmentId)
        // The entry is deleted first, so that nobody waits for a new supervisor.
        yield* changeEntries((next) => next.delete(environmentId))
        yield* closeRuntime(environmentId)
        yield* clearLeftovers(environmentId)
        if (Option.isSome(profile) && profile.value._tag === "SshConnectionProfile") {
          yield* Effect.catch(
            ssh.disconnect(profile.value.target),
            warn("Could not disconnect the managed SSH environment.", environmentId)
          )
        }
      })
    )
  )

  const removeRelayEnvironments = Effect.fn("EnvironmentRegistry.removeRelayEnvironments")(() =>
    Effect.forEach(
      [...SubscriptionRef.getUnsafe(entries).values()].filter(
        ({ target }) => target._tag === "RelayConnectionTarget"
      ),
      ({ target }) =>
        Effect.catchTag(remove(target.environmentId), "EnvironmentNotRegisteredError", () => Effect.void),
      { concurrency: "unbounded", discard: true }
    )
  )

  const supervisorChanges = (environmentId: EnvironmentId) =>
    SubscriptionRef.changes(entries).pipe(
      Stream.switchMap((current) =>
        current.has(environmentId)
          ? Stream.fromEffect(Effect.option(acquireSupervisor(environmentId)))
          : Stream.succeed(Option.none())
      ),
      Stream.map(Option.getOrUndefined),
      Stream.changesWith((a, b) => a === b)
    )

  const followStream = <A, E, R>(environmentId: EnvironmentId, stream: Stream.Stream<A, E, R>) =>
    Stream.switchMap(supervisorChanges(environmentId), (supervisor) =>
      supervisor === undefined
        ? Stream.empty
        : Stream.provideService(stream, EnvironmentSupervisor, supervisor)
    )

  return EnvironmentRegistry.of({
    entries,
    catalogStatus,
    networkStatus,
    start,
    register,
    registerPlatform,
    reconcilePlatform,
    remove,
    removeRelayEnvironments,
    retryNow: Effect.fn("EnvironmentRegistry.retryNow")((environmentId: EnvironmentId) =>
      acquireSupervisor(environmentId).pipe(
        Effect.flatMap((supervisor) => supervisor.retryNow),
        Effect.ignore
      )
    ),
    state: Effect.fn("EnvironmentRegistry.state")((environmentId: EnvironmentId) =>
      Effect.flatMap(acquireSupervisor(environmentId), (supervisor) => SubscriptionRef.get(supervisor.state))
    ),
    stateChanges: (environmentId) =>
      followStream(
        environmentId,
        Stream.unwrap(Effect.map(EnvironmentSupervisor, ({ state }) => SubscriptionRef.changes(state)))
      ),
    run: (environmentId, operation) =>
      Effect.flatMap(acquireSupervisor(environmentId), (supervisor) =>
        Effect.provideService(operation, EnvironmentSupervisor, supervisor)
      ).pipe(Effect.withSpan("EnvironmentRegistry.run")),
    runStream: (environmentId, stream) =>
      Stream.unwrap(
        Effect.map(acquireSupervisor(environmentId), (supervisor) =>
          Stream.provideService(stream, EnvironmentSupervisor, supervisor)
        )
      ),
    whileRegistered: (environmentId, operation) =>
      withDataLock(
        environmentId,
        Effect.suspend(() =>
          Option.isSome(currentEntry(environmentId)) ? Effect.asSome(operation) : Effect.succeedNone
        )
      ),
    followStream
  })
})

const isPersisted = (target: ConnectionTarget): target is PersistedConnectionTarget =>
  target._tag !== "PrimaryConnectionTarget"

export const layer = Layer.effect(EnvironmentRegistry, make)
