import { assert, describe, it } from "@effect/vitest"
import { ConnectionCredentialStore } from "@quarnix/client-runtime/connection/credentialStore"
import {
  BearerConnectionRegistration,
  RelayConnectionRegistration
} from "@quarnix/client-runtime/connection/registrations"
import {
  BearerConnectionCredential,
  BearerConnectionProfile,
  BearerConnectionTarget,
  RelayConnectionTarget
} from "@quarnix/client-runtime/connection/targets"
import {
  ConnectionRegistrationStore,
  ConnectionTargetStore
} from "@quarnix/client-runtime/platform/persistence"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import { beforeEach, vi } from "vitest"
import * as alerts from "../../platform/screen/alerts"
import { files } from "../../platform/storage/files/files"
import { MobileSecureStorage, MobileSecureStorageError } from "../MobileSecureStorage"
import { CONNECTION_CATALOG_KEY } from "./connectionCatalogStore"
import { connectionStorageLayer } from "./connectionStorage"
import { readRemoved } from "./removedComputers"

const bearer = (id: string, token = "secret") => {
  const environmentId = EnvironmentId.make(id)
  const connectionId = `bearer:${id}`
  const label = id
  return BearerConnectionRegistration.make({
    target: BearerConnectionTarget.make({ environmentId, label, connectionId }),
    profile: BearerConnectionProfile.make({
      connectionId,
      environmentId,
      label,
      httpBaseUrl: "h",
      wsBaseUrl: "w"
    }),
    credential: BearerConnectionCredential.make({ token })
  })
}
const relay = (id: string) =>
  RelayConnectionRegistration.make({
    target: RelayConnectionTarget.make({ environmentId: EnvironmentId.make(id), label: id })
  })

/** Secure storage in memory that can be made to fail. */
const setup = (text?: string) => {
  const values = new Map(text === undefined ? [] : [[CONNECTION_CATALOG_KEY, text]])
  const works = { read: true, write: true }
  const guarded = <A>(operation: "read" | "write", key: string, run: () => A) =>
    Effect.suspend(() =>
      works[operation]
        ? // A storage that answers at once would hide what happens meanwhile.
          Effect.andThen(Effect.yieldNow, Effect.sync(run))
        : Effect.fail(new MobileSecureStorageError({ operation, key, cause: "locked" }))
    )
  const storage = MobileSecureStorage.of({
    getItem: (key) => guarded("read", key, () => values.get(key) ?? null),
    setItem: (key, value) => guarded("write", key, () => void values.set(key, value)),
    removeItem: (key) => guarded("write", key, () => void values.delete(key))
  })
  const layer = Layer.provide(connectionStorageLayer, Layer.succeed(MobileSecureStorage, storage))
  return { values, works, storage, layer }
}

const COPY = "document/computers.json"

const saved = Effect.flatMap(ConnectionTargetStore, ({ list }) =>
  Effect.map(list, (targets) =>
    targets.map(({ _tag, environmentId }) => `${environmentId} ${_tag.slice(0, 6)}`)
  )
)
const register = (registration: BearerConnectionRegistration | RelayConnectionRegistration) =>
  Effect.flatMap(ConnectionRegistrationStore, (store) => store.register(registration))
const credential = (connectionId: string) =>
  Effect.flatMap(ConnectionCredentialStore, (store) => Effect.map(store.get(connectionId), Option.getOrNull))

describe("the catalogue of computers", () => {
  beforeEach(async () => {
    await settled()
    await files.remove(COPY)
  })

  it.effect("is still there on a new phone, where only the keystore is empty, but for its secrets", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* Effect.provide(register(bearer("a")), Layer.fresh(world.layer))
      yield* Effect.promise(settled)
      assert.notInclude(yield* Effect.promise(() => files.readText(COPY)), "secret")
      world.values.clear()
      yield* Effect.gen(function* () {
        assert.deepStrictEqual(yield* saved, ["a Bearer"])
        assert.isNull(yield* credential("bearer:a"))
      }).pipe(Effect.provide(Layer.fresh(world.layer)))
    })
  })

  it.effect("keeps all that is registered at once, and survives a restart", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* Effect.all([register(bearer("a")), register(bearer("b")), register(relay("c"))], {
        concurrency: 3
      }).pipe(Effect.provide(world.layer))
      assert.deepStrictEqual(yield* Effect.provide(saved, Layer.fresh(world.layer)), [
        "a Bearer",
        "b Bearer",
        "c RelayC"
      ])
    })
  })

  it.effect("forgets the credential of a computer that is now reached in another way", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* register(bearer("a"))
      yield* register(bearer("b"))
      yield* register(relay("a"))
      assert.deepStrictEqual(yield* saved, ["b Bearer", "a RelayC"])
      assert.strictEqual(yield* credential("bearer:a"), null)
      assert.isFalse(world.values.get(CONNECTION_CATALOG_KEY)!.includes("bearer:a"))
    }).pipe(Effect.provide(world.layer))
  })

  it.effect("does not count a computer as removed that was paired again", () => {
    const world = setup()
    const removed = Effect.provideService(readRemoved, MobileSecureStorage, world.storage)
    return Effect.gen(function* () {
      for (const id of ["a", "b"]) {
        yield* register(relay(id))
        yield* Effect.flatMap(ConnectionRegistrationStore, (store) => store.remove(relay(id).target))
      }
      yield* register(bearer("a"))
      assert.deepStrictEqual(["a", "b"].filter(yield* removed), ["b"])
    }).pipe(Effect.provide(world.layer))
  })

  it.effect("is never written over while it cannot be read", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* Effect.provide(register(bearer("a")), Layer.fresh(world.layer))
      yield* Effect.gen(function* () {
        world.works.read = false
        const failure = yield* Effect.flip(register(bearer("b")))
        assert.strictEqual(failure.operation, "register-connection")
        assert.include(failure.message, "storage operation read failed")
        world.works.read = true
        assert.deepStrictEqual(yield* saved, ["a Bearer"])
      }).pipe(Effect.provide(Layer.fresh(world.layer)))
      // On a new phone, the same holds for the copy.
      yield* Effect.promise(settled)
      world.values.clear()
      yield* Effect.gen(function* () {
        const readText = vi.spyOn(files, "readText").mockRejectedValueOnce(new Error("busy"))
        yield* Effect.flip(register(bearer("b")))
        readText.mockRestore()
        assert.deepStrictEqual(yield* saved, ["a Bearer"])
      }).pipe(Effect.provide(Layer.fresh(world.layer)))
    })
  })

  it.effect("stays as it was when a change could not be written", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* register(bearer("a"))
      world.works.write = false
      yield* Effect.flip(register(bearer("b")))
      assert.deepStrictEqual(yield* saved, ["a Bearer"])
    }).pipe(Effect.provide(world.layer))
  })

  it.effect("loses no other computer to one that only a later version of the app understands", () => {
    const world = setup()
    return Effect.gen(function* () {
      yield* Effect.provide(
        Effect.all([register(bearer("a")), register(bearer("b")), register(relay("c"))]),
        Layer.fresh(world.layer)
      )
      yield* Effect.promise(settled)
      // That version knows the computer in its own way in the copy, too.
      yield* Effect.promise(() => files.remove(COPY))
      const stored = world.values.get(CONNECTION_CATALOG_KEY)!
      world.values.set(
        CONNECTION_CATALOG_KEY,
        stored.replace("BearerConnectionTarget", "LaterConnectionTarget")
      )
      yield* Effect.gen(function* () {
        assert.deepStrictEqual(yield* saved, ["b Bearer", "c RelayC"])
        assert.strictEqual((yield* credential("bearer:b"))?.token, "secret")
      }).pipe(Effect.provide(Layer.fresh(world.layer)))
    })
  })

  it.effect("keeps what can be read of a damaged list, and says so once", () => {
    const world = setup()
    const tell = vi.spyOn(alerts, "showAlert").mockReturnValue()
    return Effect.gen(function* () {
      yield* Effect.provide(register(relay("c")), Layer.fresh(world.layer))
      const whole = world.values.get(CONNECTION_CATALOG_KEY)!
      world.values.set(CONNECTION_CATALOG_KEY, whole.replace('"credentials":[]', '"credentials":0'))
      // The next start finds a whole list.
      for (const _ of ["this start", "the next"])
        assert.deepStrictEqual(yield* Effect.provide(saved, Layer.fresh(world.layer)), ["c RelayC"])
      assert.strictEqual(tell.mock.calls.length, 1)
    })
  })

  it.effect.each([
    ["one computer of it cannot be read", (text: string) => text.replace("BearerC", ""), "secret"],
    ["nothing of it can be read", () => "not json", undefined]
  ] as const)("is completed by the copy if %s, and the copy stays whole", ([, damage, token]) => {
    const world = setup()
    vi.spyOn(alerts, "showAlert").mockReturnValue()
    return Effect.gen(function* () {
      yield* Effect.provide(
        Effect.all([register(bearer("a")), register(bearer("b"))]),
        Layer.fresh(world.layer)
      )
      yield* Effect.promise(settled)
      const copy = yield* Effect.promise(() => files.readText(COPY))
      world.values.set(CONNECTION_CATALOG_KEY, damage(world.values.get(CONNECTION_CATALOG_KEY)!))
      yield* Effect.gen(function* () {
        assert.deepStrictEqual(yield* saved, ["a Bearer", "b Bearer"])
        assert.strictEqual((yield* credential("bearer:a"))?.token, token)
      }).pipe(Effect.provide(Layer.fresh(world.layer)))
      yield* Effect.promise(settled)
      assert.strictEqual(yield* Effect.promise(() => files.readText(COPY)), copy)
    })
  })

  it.effect("starts anew where the text is no list", () =>
    Effect.gen(function* () {
      assert.deepStrictEqual(yield* saved, [])
    }).pipe(Effect.provide(setup("not json").layer))
  )
})
