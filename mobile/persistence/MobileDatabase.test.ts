import { DatabaseSync } from "node:sqlite"
import { assert, describe, it } from "@effect/vitest"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import { openDatabase, type OpenDatabase } from "../platform/storage/database"
import { databaseOver } from "../platform/storage/database.testing"
import { files } from "../platform/storage/files"
import { make, MobileDatabase } from "./MobileDatabase"
import { layer as cacheLayer } from "./MobileEnvironmentCacheStore"

const office = EnvironmentId.make("office")
const inMemory: OpenDatabase = () => openDatabase(":memory:")
const layerOver = (open: OpenDatabase) =>
  Layer.provideMerge(cacheLayer, Layer.effect(MobileDatabase, make(open)))
const withDatabase = <A, E>(
  use: (database: MobileDatabase["Service"], cache: EnvironmentCacheStore["Service"]) => Effect.Effect<A, E>,
  open = inMemory
) =>
  Effect.gen(function* () {
    return yield* use(yield* MobileDatabase, yield* EnvironmentCacheStore)
  }).pipe(Effect.provide(layerOver(open)))

describe("the client's database", () => {
  it.effect("keeps one row a key, and clears what it is told to", () =>
    withDatabase((database) =>
      Effect.gen(function* () {
        yield* database.saveCache("a", "shell", "snapshot", 1, "old")
        yield* database.saveCache("a", "shell", "snapshot", 1, "三个字")
        yield* database.saveCache("a", "vcs-refs", "/x", 1, "r")
        yield* database.saveCache("b", "vcs-refs", "/x", 1, "r")
        yield* database.savePreferencesJson("{}", 5)
        yield* database.clearCacheKind("a", "vcs-refs")
        assert.deepStrictEqual(yield* database.inspectCaches, [
          { environmentId: "a", kind: "shell", recordCount: 1, payloadBytes: 9 },
          { environmentId: "b", kind: "vcs-refs", recordCount: 1, payloadBytes: 1 }
        ])
        yield* database.clearAllCaches
        assert.deepStrictEqual(yield* database.inspectCaches, [])
        assert.deepStrictEqual(
          { ...Option.getOrThrow(yield* database.loadPreferencesJson) },
          { payload: "{}", updatedAt: 5 }
        )
      })
    )
  )

  it.effect("keeps no text of a removed computer, not even in the free space of its file", () => {
    const file = new DatabaseSync(":memory:")
    const holds = (text: string) => Buffer.from(file.serialize()).includes(text)
    return withDatabase(
      (database) =>
        Effect.gen(function* () {
          yield* database.saveCache("a", "thread", "t", 3, "案情".repeat(5000))
          assert.isTrue(holds("案情"))
          yield* database.clearEnvironmentCache("a")
          assert.isFalse(holds("案情"))
        }),
      async () => databaseOver(file)
    )
  })

  it.effect("lets the app go on when it cannot be opened", () =>
    withDatabase(
      (database, cache) =>
        Effect.gen(function* () {
          assert.strictEqual((yield* Effect.flip(database.inspectCaches)).operation, "open")
          const failure = yield* Effect.flip(cache.loadShell(office))
          assert.strictEqual(failure.message, "Could not load shell: Mobile database operation failed: open.")
        }),
      () => Promise.reject(new Error("disk"))
    )
  )

  it.effect("moves in the caches of older versions, once", () =>
    Effect.gen(function* () {
      const thread = { environmentId: "a", schemaVersion: 2, threadId: "t" }
      const write = (path: string, value: unknown) =>
        Effect.promise(() =>
          files.write(`document/connection-thread-snapshots/${path}`, JSON.stringify(value))
        )
      yield* write("a/good.json", thread)
      yield* write("a/no-thread.json", { environmentId: "a", schemaVersion: 2 })
      yield* write("list.json", [1])
      const payload = yield* withDatabase((database) => database.loadCache("a", "thread", "t"))
      assert.strictEqual(Option.getOrNull(payload), JSON.stringify(thread))
      assert.isNull(yield* Effect.promise(() => files.info("document/connection-thread-snapshots")))
    })
  )
})

describe("a cached record", () => {
  const older = JSON.stringify({ schemaVersion: 2, environmentId: "office", threadId: "t", snapshot: {} })

  it.effect.each(["{", older])("that cannot be read is discarded: %s", (payload) =>
    withDatabase((database, cache) =>
      Effect.gen(function* () {
        yield* database.saveCache(office, "thread", "t", 3, payload)
        assert.isTrue(Option.isNone(yield* cache.loadThread(office, ThreadId.make("t"))))
        assert.isTrue(Option.isNone(yield* database.loadCache(office, "thread", "t")))
      })
    )
  )

  it.effect("speaks for no other computer", () =>
    withDatabase((database, cache) =>
      Effect.gen(function* () {
        yield* cache.saveServerConfig(office, serverConfigFixture())
        const payload = Option.getOrThrow(yield* database.loadCache(office, "server-config", "config"))
        yield* database.saveCache("home", "server-config", "config", 1, payload)
        assert.isTrue(Option.isSome(yield* cache.loadServerConfig(office)))
        assert.isTrue(Option.isNone(yield* cache.loadServerConfig(EnvironmentId.make("home"))))
      })
    )
  )
})
