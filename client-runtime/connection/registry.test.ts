import { assert, describe, it } from "@effect/vitest"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Context from "effect/Context"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Fiber from "effect/Fiber"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Scope from "effect/Scope"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { SshEnvironmentGateway } from "../platform/capabilities.ts"
import {
  ConnectionPersistenceError,
  ConnectionRegistrationStore,
  ConnectionTargetStore,
  EnvironmentCacheStore,
  EnvironmentOwnedDataCleanup
} from "../platform/persistence.ts"
import { fakeSession } from "../rpc/session.testing.ts"
import { Connectivity } from "./connectivity.ts"
import { ConnectionCredentialStore } from "./credentialStore.ts"
import { ConnectionDriver } from "./driver.ts"
import { ConnectionProfileStore } from "./profileStore.ts"
import { BearerConnectionRegistration } from "./registrations.ts"
import { EnvironmentRegistry, layer } from "./registry.ts"
import { EnvironmentSupervisor } from "./supervisor.ts"
import {
  BearerConnectionCredential,
  BearerConnectionProfile,
  BearerConnectionTarget,
  type PersistedConnectionTarget
} from "./targets.ts"
import { ConnectionWakeups } from "./wakeups.ts"

const computer = (id: string, label = id) => {
  const environmentId = EnvironmentId.make(id)
  const connectionId = `bearer:${id}`
  return BearerConnectionRegistration.make({
    target: BearerConnectionTarget.make({ environmentId, label, connectionId }),
    profile: BearerConnectionProfile.make({
      connectionId,
      environmentId,
      label,
      httpBaseUrl: "http://x",
      wsBaseUrl: "ws://x"
    }),
    credential: BearerConnectionCredential.make({ token: "t" })
  })
}
const office = computer("office")
const home = computer("home")

/** A store that answers at once would hide what happens meanwhile. */
const later = <A>(answer: () => A) => Effect.andThen(Effect.yieldNow, Effect.sync(answer))

/** Stores in memory, and computers that always answer. */
const setup = (saved: ReadonlyArray<BearerConnectionRegistration> = [], catalog = { readable: true }) => {
  const stored = new Map<EnvironmentId, PersistedConnectionTarget>(
    saved.map(({ target }) => [target.environmentId, target])
  )
  const log = { cleared: [] as Array<string>, sessions: [] as Array<string>, stored }
  const fail = (operation: "list-targets") =>
    new ConnectionPersistenceError({ operation, message: "unreadable" })
  const cacheStore = new Proxy({} as EnvironmentCacheStore["Service"], {
    get: (_, operation) => (id: string) =>
      later(() => void (operation === "clear" && log.cleared.push(`cache ${id}`)))
  })
  const services = Layer.mergeAll(
    Layer.succeed(ConnectionTargetStore, {
      list: Effect.suspend(() =>
        catalog.readable ? Effect.succeed([...stored.values()]) : fail("list-targets")
      )
    }),
    Layer.succeed(ConnectionRegistrationStore, {
      register: ({ target }) => later(() => void stored.set(target.environmentId, target)),
      remove: ({ environmentId }) => later(() => void stored.delete(environmentId))
    }),
    Layer.succeed(ConnectionProfileStore, {
      get: (id) =>
        later(() =>
          Option.fromUndefinedOr([office, home].find(({ profile }) => profile.connectionId === id)?.profile)
        ),
      put: () => Effect.void,
      remove: () => Effect.void
    }),
    Layer.succeed(ConnectionCredentialStore, {
      get: () => Effect.succeedNone,
      put: () => Effect.void,
      remove: () => Effect.void
    }),
    Layer.succeed(EnvironmentCacheStore, cacheStore),
    Layer.succeed(EnvironmentOwnedDataCleanup, {
      clear: (id: EnvironmentId) => later(() => void log.cleared.push(`owned ${id}`))
    }),
    Layer.mock(SshEnvironmentGateway, {}),
    Layer.succeed(Connectivity, { status: later(() => "online" as const), changes: Stream.never }),
    Layer.succeed(ConnectionWakeups, { changes: Stream.never }),
    Layer.succeed(ConnectionDriver, {
      connect: ({ target }) =>
        Effect.gen(function* () {
          log.sessions.push(`open ${target.environmentId}`)
          yield* Effect.addFinalizer(() =>
            later(() => void log.sessions.push(`close ${target.environmentId}`))
          )
          return {
            prepared: {
              environmentId: target.environmentId,
              label: target.label,
              httpBaseUrl: "",
              socketUrl: "",
              httpAuthorization: null,
              target
            },
            session: fakeSession({})
          }
        })
    })
  )
  return { log, catalog, layer: Layer.provide(layer, services) }
}

const settle = Effect.promise(settled)

describe("the saved computers", () => {
  it.effect("are connected at the start, each once", () => {
    const world = setup([office, home])
    return Effect.gen(function* () {
      const registry = yield* EnvironmentRegistry
      yield* Effect.all([registry.start, registry.start], { concurrency: 2 })
      yield* settle
      assert.deepStrictEqual([...SubscriptionRef.getUnsafe(registry.entries).keys()], ["office", "home"])
      assert.deepStrictEqual(world.log.sessions.toSorted(), ["open home", "open office"])
    }).pipe(Effect.provide(world.layer))
  })

  it.effect("come back when they could not be read at first, beside what was paired since", () => {
    const world = setup([office], { readable: false })
    return Effect.gen(function* () {
      const registry = yield* EnvironmentRegistry
      yield* registry.start
      assert.strictEqual(SubscriptionRef.getUnsafe(registry.catalogStatus), "unreadable")
      yield* registry.register(home)
      yield* TestClock.adjust(1000)
      world.catalog.readable = true
      yield* TestClock.adjust(2000)
      yield* settle
      assert.strictEqual(SubscriptionRef.getUnsafe(registry.catalogStatus), "ready")
      assert.deepStrictEqual([...SubscriptionRef.getUnsafe(registry.entries).keys()], ["office", "home"])
      assert.deepStrictEqual(world.log.sessions, ["open home", "open office"])
    }).pipe(Effect.provide(world.layer))
  })
})

it.effect("registering a computer again starts its connection over, and whoever follows it sees that", () => {
  const world = setup([office])
  return Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    yield* registry.start
    let connections = 0
    yield* registry.stateChanges(office.target.environmentId).pipe(
      Stream.filter(({ phase }) => phase === "connected"),
      Stream.runForEach(() => Effect.sync(() => connections++)),
      Effect.forkScoped
    )
    yield* settle
    yield* registry.register(office)
    yield* settle
    assert.deepStrictEqual(world.log.sessions, ["open office", "close office", "open office"])
    assert.strictEqual(connections, 2)
  }).pipe(Effect.scoped, Effect.provide(world.layer))
})

it.effect(
  "a computer has one connection, or none once it is removed, whatever is done with it at once",
  () => {
    const world = setup([office])
    const { environmentId } = office.target
    const open = () =>
      world.log.sessions.reduce((count, line) => count + (line.startsWith("open") ? 1 : -1), 0)
    return Effect.gen(function* () {
      const registry = yield* EnvironmentRegistry
      const use = Effect.ignore(registry.run(environmentId, Effect.void))
      const pair = registry.register(office)
      yield* Effect.all([use, registry.start, use, pair, use, pair, use], { concurrency: "unbounded" })
      yield* settle
      assert.strictEqual(open(), 1)
      yield* Effect.all([pair, use, registry.remove(environmentId), use], { concurrency: "unbounded" })
      yield* settle
      assert.strictEqual(open(), 0)
      assert.strictEqual(world.log.stored.size, 0)
    }).pipe(Effect.provide(world.layer))
  }
)

it.effect("whoever follows a computer goes on with its new connection, though nothing else changed", () => {
  const world = setup([office])
  return Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    const log: Array<string> = []
    let followed: EnvironmentSupervisor["Service"] | undefined
    const follow = Effect.gen(function* () {
      followed = yield* EnvironmentSupervisor
      log.push("begins")
      // This follower takes its time to end. The next one must not begin before that.
      yield* Effect.addFinalizer(() => later(() => void log.push("has ended")))
      return Stream.never
    })
    yield* registry
      .followStream(office.target.environmentId, Stream.unwrap(follow))
      .pipe(Stream.runDrain, Effect.forkScoped)
    yield* settle
    yield* registry.register(office)
    yield* registry.register(home)
    yield* settle
    assert.deepStrictEqual(log, ["begins", "has ended", "begins"])
    assert.strictEqual(followed, yield* registry.run(office.target.environmentId, EnvironmentSupervisor))
  }).pipe(Effect.scoped, Effect.provide(world.layer))
})

it.effect("a slow disk holds up no call to a computer, only its removal and its return", () => {
  const world = setup([office])
  const { environmentId } = office.target
  return Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    const disk = yield* Deferred.make<void>()
    const write = (what: string) =>
      Deferred.await(disk).pipe(
        Effect.andThen(Effect.sync(() => void world.log.cleared.push(what))),
        (writing) => registry.whileRegistered(environmentId, writing),
        Effect.forkScoped
      )
    yield* write("written in time")
    yield* settle
    assert.strictEqual(yield* registry.run(environmentId, Effect.succeed("sent")), "sent")
    yield* Effect.forkScoped(registry.remove(environmentId))
    // The removal may wait for the end of a download that asks for its next piece just now.
    const asking = yield* Effect.forkScoped(Effect.exit(registry.run(environmentId, Effect.void)))
    yield* settle
    assert.isDefined(asking.pollUnsafe())
    assert.isTrue(Exit.isFailure(yield* Effect.exit(registry.run(environmentId, Effect.void))))
    yield* write("written too late")
    yield* Effect.forkScoped(registry.register(office))
    yield* settle
    assert.deepStrictEqual(world.log.cleared, [])
    assert.deepStrictEqual(world.log.sessions, ["open office", "close office"])
    yield* Deferred.succeed(disk, undefined)
    yield* settle
    assert.deepStrictEqual(world.log.cleared, ["written in time", "cache office", "owned office"])
    assert.strictEqual(world.log.sessions.at(-1), "open office")
  }).pipe(Effect.scoped, Effect.provide(world.layer))
})

it.effect("a removed computer leaves nothing behind, and code that follows it waits for its return", () => {
  const world = setup([office])
  return Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry
    const seen: Array<string> = []
    const lastWrite = registry.whileRegistered(
      office.target.environmentId,
      Effect.sync(() => void world.log.cleared.push("a last write"))
    )
    yield* registry
      .followStream(
        office.target.environmentId,
        Stream.fromEffect(Effect.map(EnvironmentSupervisor, (s) => s.target.label)).pipe(
          Stream.concat(Stream.never),
          Stream.ensuring(lastWrite)
        )
      )
      .pipe(
        Stream.runForEach((label) => Effect.sync(() => void seen.push(label))),
        Effect.forkScoped
      )
    yield* settle
    yield* registry.remove(office.target.environmentId)
    yield* settle
    assert.strictEqual(world.log.stored.size, 0)
    assert.deepStrictEqual(world.log.cleared.toSorted(), ["cache office", "owned office"])
    assert.strictEqual(
      (yield* Effect.flip(registry.run(office.target.environmentId, Effect.void)))._tag,
      "EnvironmentNotRegisteredError"
    )
    yield* registry.register(computer("office", "新电脑"))
    yield* settle
    assert.deepStrictEqual(seen, ["office", "新电脑"])
  }).pipe(Effect.scoped, Effect.provide(world.layer))
})

describe("a change that is given up once it has begun", () => {
  /** Starts the change, and returns once the store has it. */
  const begun = (change: Effect.Effect<unknown, unknown>, isStored: () => boolean) =>
    Effect.gen(function* () {
      const changing = yield* Effect.forkScoped(change)
      while (!isStored()) yield* Effect.yieldNow
      return changing
    })

  it.effect("leaves a computer that is paired again connected, and followed", () => {
    const world = setup([office])
    return Effect.gen(function* () {
      const registry = yield* EnvironmentRegistry
      let followed: EnvironmentSupervisor["Service"] | undefined
      const follow = Effect.gen(function* () {
        followed = yield* EnvironmentSupervisor
        return Stream.never
      })
      yield* registry
        .followStream(office.target.environmentId, Stream.unwrap(follow))
        .pipe(Stream.runDrain, Effect.forkScoped)
      yield* settle
      const renamed = computer("office", "新电脑")
      const isStored = () => world.log.stored.get(office.target.environmentId) === renamed.target
      yield* Fiber.interrupt(yield* begun(registry.register(renamed), isStored))
      yield* settle
      assert.strictEqual(followed?.target, renamed.target)
      assert.deepStrictEqual(world.log.sessions, ["open office", "close office", "open office"])
    }).pipe(Effect.scoped, Effect.provide(world.layer))
  })

  it.effect("leaves nothing of a removed one, though all connections end with the sign-out", () => {
    const world = setup([office])
    return Effect.gen(function* () {
      const signedIn = yield* Scope.make()
      const registry = Context.get(
        yield* Scope.provide(Layer.build(world.layer), signedIn),
        EnvironmentRegistry
      )
      yield* registry.start
      yield* settle
      const removing = yield* begun(
        registry.remove(office.target.environmentId),
        () => world.log.stored.size === 0
      )
      yield* Scope.close(signedIn, Exit.void)
      yield* Fiber.interrupt(removing)
      assert.deepStrictEqual(world.log.cleared.toSorted(), ["cache office", "owned office"])
    }).pipe(Effect.scoped)
  })
})

describe("a computer that the platform supplies", () => {
  it.effect("can be neither replaced nor removed by the user, and goes when the platform drops it", () => {
    const world = setup([office])
    return Effect.gen(function* () {
      const registry = yield* EnvironmentRegistry
      yield* registry.reconcilePlatform([office])
      yield* settle
      yield* registry.reconcilePlatform([office])
      yield* registry.register(office)
      yield* settle
      assert.deepStrictEqual(world.log.sessions, ["open office"])
      assert.strictEqual(world.log.stored.size, 0)
      const refusal = yield* Effect.flip(registry.remove(office.target.environmentId))
      assert.strictEqual(refusal._tag, "PlatformEnvironmentRemovalError")
      yield* registry.reconcilePlatform([])
      assert.strictEqual(SubscriptionRef.getUnsafe(registry.entries).size, 0)
    }).pipe(Effect.provide(world.layer))
  })
})
