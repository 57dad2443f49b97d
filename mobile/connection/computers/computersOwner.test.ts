import { assert, it } from "@effect/vitest"
import { RelayConnectionTarget } from "@quarnix/client-runtime/connection/targets"
import { EnvironmentOwnedDataCleanup } from "@quarnix/client-runtime/platform/persistence"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as TestClock from "effect/testing/TestClock"
import { vi } from "vitest"
import { CASE_FILE_MANIFESTS } from "../../persistence/caseFileFolders"
import {
  CONNECTION_CATALOG_KEY,
  make as openConnectionCatalog
} from "../../persistence/connections/connectionCatalogStore"
import { forgetRemoved, noteRemoved, readRemoved } from "../../persistence/connections/removedComputers"
import {
  layer as databaseLayer,
  MobileDatabase,
  MobileDatabaseError
} from "../../persistence/database/MobileDatabase"
import { layer as secureStorageLayer, MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { files } from "../../platform/storage/files/files"
import { loadOrCreateRelayKeyPair } from "../relay/relayKeyPair"
import { ownsComputers, takeOverPhone } from "./computersOwner"

const pair = (id: string) =>
  Effect.flatMap(openConnectionCatalog(), (catalog) =>
    catalog.update((document) => ({
      ...document,
      targets: [RelayConnectionTarget.make({ environmentId: EnvironmentId.make(id), label: id })]
    }))
  )

const test = <A, E>(name: string, use: Effect.Effect<A, E, MobileSecureStorage | MobileDatabase>) =>
  it.effect(name, () =>
    Effect.gen(function* () {
      const storage = yield* MobileSecureStorage
      yield* storage.removeItem(CONNECTION_CATALOG_KEY)
      yield* storage.removeItem("veskora.computers.owner")
      yield* forgetRemoved
      yield* Effect.promise(settled)
      for (const copy of ["computers.json", "computers-owner.txt"] as const)
        yield* Effect.promise(() => files.remove(`document/${copy}`))
      yield* use
    }).pipe(Effect.provide(Layer.merge(databaseLayer, secureStorageLayer)))
  )

test(
  "computers saved before anyone kept count are those of whoever is still signed in, and of nobody else",
  Effect.gen(function* () {
    yield* pair("office")
    assert.isTrue(yield* ownsComputers("lawyer"))
    assert.isFalse(yield* ownsComputers(null))
    assert.isFalse(yield* ownsComputers("colleague"))
    assert.isTrue(yield* ownsComputers("lawyer"))
  })
)

test(
  "nobody gets the computers of someone who had signed out before anyone kept count",
  Effect.gen(function* () {
    yield* pair("office")
    assert.isFalse(yield* ownsComputers(null))
    assert.isFalse(yield* ownsComputers("lawyer"))
    // The lawyer does not get them either if the app was ended before she answered what to do with them.
    assert.isFalse(yield* ownsComputers("lawyer"))
  })
)

test(
  "on a new phone, where only the keystore is empty, the computers are still the owner's, and nobody else gets them",
  Effect.gen(function* () {
    yield* pair("office")
    assert.isTrue(yield* ownsComputers("lawyer"))
    yield* Effect.promise(settled)
    const storage = yield* MobileSecureStorage
    for (const key of [CONNECTION_CATALOG_KEY, "veskora.computers.owner"]) yield* storage.removeItem(key)
    const readText = vi.spyOn(files, "readText").mockRejectedValueOnce(new Error("busy"))
    yield* Effect.flip(ownsComputers(null))
    readText.mockRestore()
    assert.isFalse(yield* ownsComputers(null))
    assert.isFalse(yield* ownsComputers("colleague"))
    assert.isTrue(yield* ownsComputers("lawyer"))
    // From then on, they are hers even if the copy is lost.
    yield* Effect.promise(settled)
    yield* Effect.promise(() => files.remove("document/computers-owner.txt"))
    assert.isFalse(yield* ownsComputers(null))
    assert.isTrue(yield* ownsComputers("lawyer"))
  })
)

test(
  "who has a new phone on which the copies can never be read gets into the app, if not at once",
  Effect.gen(function* () {
    yield* pair("office")
    yield* Effect.promise(settled)
    yield* (yield* MobileSecureStorage).removeItem(CONNECTION_CATALOG_KEY)
    const readText = vi.spyOn(files, "readText").mockRejectedValue(new Error("broken"))
    yield* Effect.flip(ownsComputers(null))
    yield* TestClock.adjust("10 seconds")
    yield* Effect.flip(ownsComputers("lawyer"))
    yield* TestClock.adjust("10 seconds")
    assert.isTrue(yield* ownsComputers("lawyer"))
    readText.mockRestore()
  })
)

test(
  "a phone without computers belongs to whoever signs in",
  Effect.gen(function* () {
    assert.isFalse(yield* ownsComputers(null))
    assert.isTrue(yield* ownsComputers("lawyer"))
    assert.isTrue(yield* ownsComputers("colleague"))
    yield* pair("office")
    assert.isFalse(yield* ownsComputers("lawyer"))
  })
)

test(
  "whoever signs in where only the list of computers was lost is asked before the owner's papers are deleted",
  Effect.gen(function* () {
    const { clearAllCaches, saveCache } = yield* MobileDatabase
    const cache = saveCache("office", "case-text", "借条", 1, "借条")
    const save = Effect.promise(() => files.write(`${CASE_FILE_MANIFESTS}/office/借条.pdf`, "借条"))
    const clear = Effect.andThen(
      clearAllCaches,
      Effect.promise(() => files.remove(CASE_FILE_MANIFESTS))
    )
    yield* ownsComputers("lawyer")
    for (const leave of [cache, save]) {
      yield* leave
      assert.isFalse(yield* ownsComputers("colleague"))
      assert.isTrue(yield* ownsComputers("lawyer"))
      yield* clear
    }
    // The lawyer has removed the computer herself, but the app ended before all was deleted.
    yield* Effect.andThen(cache, save)
    yield* noteRemoved("office")
    assert.isTrue(yield* ownsComputers("colleague"))
    yield* clear
  })
)

test(
  "taking over a phone deletes what was kept on it, and is not done until all of it is",
  Effect.gen(function* () {
    const cleared: Array<string> = []
    const ownedData = Layer.succeed(EnvironmentOwnedDataCleanup, {
      clear: (environmentId) => Effect.sync(() => void cleared.push(environmentId))
    })
    const database = yield* MobileDatabase
    const broken = {
      ...database,
      clearAllCaches: Effect.fail(new MobileDatabaseError({ operation: "clear-all-caches", cause: "full" }))
    }
    yield* ownsComputers("lawyer")
    yield* pair("office")
    yield* database.saveCache("office", "shell", "snapshot", 1, "cases")
    yield* database.saveCache("missing from the list", "shell", "snapshot", 1, "cases")
    const hers = ["cache/orvel-attachment-downloads/1-a/借条.pdf", "cache/ImagePicker/借条.jpg"] as const
    for (const file of hers) yield* Effect.promise(() => files.write(file, "借条"))

    const herKey = yield* Effect.promise(loadOrCreateRelayKeyPair)

    const takeOver = Effect.provide(takeOverPhone("colleague"), ownedData)
    yield* Effect.flip(Effect.provideService(takeOver, MobileDatabase, broken))
    assert.isFalse(yield* ownsComputers("colleague"))

    yield* takeOver
    assert.isTrue(yield* ownsComputers("colleague"))
    const all = ["office", "missing from the list"]
    assert.deepStrictEqual(cleared, [...all, ...all])
    // What could not be deleted goes at the next start, but nothing of the colleague's own computers.
    assert.deepStrictEqual([...all, "the colleague's"].filter(yield* readRemoved), all)
    assert.deepStrictEqual(yield* database.inspectCaches, [])
    for (const file of hers) assert.isNull(yield* Effect.promise(() => files.info(file)))
    assert.deepStrictEqual((yield* (yield* openConnectionCatalog()).read).targets, [])
    assert.notDeepEqual(yield* Effect.promise(loadOrCreateRelayKeyPair), herKey)
  })
)
