import { assert, describe, it } from "@effect/vitest"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { applyShellStreamEvent } from "@quarnix/client-runtime/state/shell/shellProjection"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { at, snapshotFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationShellStreamEvent } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as TestClock from "effect/testing/TestClock"
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import { join } from "node:path"
import { DatabaseSync } from "node:sqlite"
import { vi } from "vitest"
import { openDatabase, type OpenDatabase } from "../../platform/storage/databases/database"
import { databaseOver } from "../../platform/storage/databases/database.testing"
import { diskDatabasesIn } from "../../platform/storage/databases/diskDatabases.testing"
import { files } from "../../platform/storage/files/files"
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

  it.effect("keeps no text of a removed computer, not even in the free space of its files", () => {
    const folder = mkdtempSync(join(tmpdir(), "database-"))
    const holds = (text: string) =>
      readdirSync(folder).some((name) => readFileSync(join(folder, name)).includes(text))
    return withDatabase(
      (database) =>
        Effect.gen(function* () {
          for (const computer of ["a", "b"]) {
            yield* database.saveCache(computer, "thread", "t", 3, `案情 ${computer}`.repeat(5000))
          }
          yield* database.clearEnvironmentCache("a")
          assert.deepStrictEqual(["案情 a", "案情 b"].map(holds), [false, true])
          yield* database.clearAllCaches
          assert.isFalse(holds("案情"))
        }),
      diskDatabasesIn(folder).openDatabase
    ).pipe(Effect.ensuring(Effect.sync(() => rmSync(folder, { recursive: true }))))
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

  it.effect("has its file soon after it can be opened again", () => {
    let isOutOfReach = true
    const open: OpenDatabase = (name) => (isOutOfReach ? Promise.reject(new Error("disk")) : inMemory(name))
    const fiveSeconds = Effect.andThen(TestClock.adjust("5 seconds"), Effect.promise(settled))
    return withDatabase(
      (database) =>
        Effect.gen(function* () {
          yield* fiveSeconds
          yield* Effect.flip(database.inspectCaches)
          isOutOfReach = false
          yield* fiveSeconds
          yield* database.saveCache("a", "shell", "snapshot", 1, "{}")
          assert.strictEqual((yield* database.inspectCaches).length, 1)
        }),
      open
    )
  })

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

it.effect.each([
  ["new", ""],
  ["older", "WITHOUT ROWID"]
])("clears a %s cache also while files of an older version cannot be moved", ([, rows]) => {
  const file = new DatabaseSync(":memory:")
  if (rows !== "") {
    file.exec(`CREATE TABLE client_cache (environment_id TEXT NOT NULL, kind TEXT NOT NULL, cache_key TEXT NOT NULL,
      schema_version INTEGER NOT NULL, payload TEXT NOT NULL, updated_at INTEGER NOT NULL,
      PRIMARY KEY (environment_id, kind, cache_key)) ${rows};
      INSERT INTO client_cache VALUES ('a', 'thread', 'old', 1, '{}', 1)`)
  }
  const locked = vi.spyOn(files, "remove").mockRejectedValue(new Error("locked"))
  return withDatabase(
    (database) =>
      Effect.gen(function* () {
        yield* database.saveCache("a", "thread", "t", 1, "{}")
        assert.strictEqual((yield* database.inspectCaches)[0]?.recordCount, rows === "" ? 1 : 2)
        yield* database.clearAllCaches
        assert.deepStrictEqual(yield* database.inspectCaches, [])
      }),
    async () => databaseOver(file)
  ).pipe(Effect.ensuring(Effect.sync(() => locked.mockRestore())))
})

describe("the list of a computer", () => {
  const list = shellSnapshotFixture({
    projects: ["a", "b"],
    threads: Array.from(Array(20).keys(), (index) => `t${index}@a`)
  })
  const of = (parts: string) => shellSnapshotFixture({ threads: [parts] }).threads[0]!
  const events: ReadonlyArray<OrchestrationShellStreamEvent> = [
    { kind: "thread-upserted", sequence: 2, thread: of("t1@b") },
    { kind: "thread-removed", sequence: 3, threadId: ThreadId.make("t2") },
    { kind: "thread-upserted", sequence: 4, thread: of("new@a") },
    { kind: "project-removed", sequence: 5, projectId: ProjectId.make("b") },
    { kind: "thread-upserted", sequence: 6, thread: of("new@b") },
    { kind: "thread-upserted", sequence: 7, thread: of("t2@b") },
    { kind: "thread-removed", sequence: 8, threadId: ThreadId.make("new") }
  ]
  /** The list in a form that can be compared: its rows are read in no order. */
  const contents = (found: Option.Option<OrchestrationShellSnapshot>) => {
    const { projects, threads, ...asOf } = Option.getOrThrow(found)
    return {
      ...asOf,
      records: new Map([...projects, ...threads].map((record) => [record.id as string, record]))
    }
  }
  const size = (database: MobileDatabase["Service"]) =>
    Effect.map(database.inspectCaches, ([shell]) => shell?.recordCount)

  it.effect("is read as it was saved last, with a row for each record that there is", () =>
    withDatabase((database, cache) =>
      Effect.gen(function* () {
        yield* cache.saveShell(office, list)
        let written = list
        for (const event of events) {
          const next = applyShellStreamEvent(written, event)
          yield* cache.saveShell(office, next, written)
          assert.deepStrictEqual(contents(yield* cache.loadShell(office)), contents(Option.some(next)))
          assert.strictEqual(yield* size(database), 1 + next.projects.length + next.threads.length)
          written = next
        }
        // The user cleared the phone's memory.
        yield* database.clearAllCaches
        yield* cache.saveShell(office, list, written)
        assert.deepStrictEqual(contents(yield* cache.loadShell(office)), contents(Option.some(list)))
      })
    )
  )

  it.effect("can still be read if a later version has stored something of a new kind in it", () =>
    withDatabase((database, cache) =>
      Effect.gen(function* () {
        yield* cache.saveShell(office, list)
        const later = JSON.stringify({ ...list.threads[1], runtimeMode: "later", interactionMode: "later" })
        yield* database.saveCache(office, "shell", "thread:t1", 2, later)
        yield* database.saveCache(office, "shell", "project:b", 2, "{}")
        const { projects, threads } = Option.getOrThrow(yield* cache.loadShell(office))
        assert.deepStrictEqual(
          [projects.length, threads.length],
          [list.projects.length - 1, list.threads.length]
        )
      })
    )
  )

  it.effect(
    "takes the texts of deleted conversations along, but not of those that a computer has yet to find again",
    () =>
      withDatabase((_, cache) =>
        Effect.gen(function* () {
          const isKept = (id: string) =>
            Effect.map(cache.loadThread(office, ThreadId.make(id)), Option.isSome)
          for (const id of ["t1", "t2"])
            yield* cache.saveThread(office, snapshotFixture(1, { thread: { id } }))
          const justStarted = { ...list, projects: [], threads: [] }
          yield* cache.saveShell(office, list)
          yield* cache.saveShell(office, justStarted, list)
          yield* cache.saveShell(office, list, justStarted)
          assert.isTrue(yield* isKept("t2"))
          yield* cache.saveShell(office, applyShellStreamEvent(list, events[1]!), list)
          assert.deepStrictEqual([yield* isKept("t1"), yield* isKept("t2")], [true, false])
        })
      )
  )

  it.effect("costs one row when one conversation changed, however many there are", () => {
    const file = new DatabaseSync(":memory:")
    const rowsWritten = () => Number(file.prepare("SELECT total_changes() AS changes").get()?.["changes"])
    return withDatabase(
      (_, cache) =>
        Effect.gen(function* () {
          yield* cache.saveShell(office, list)
          const before = rowsWritten()
          yield* cache.saveShell(office, applyShellStreamEvent(list, events[0]!), list)
          // The row of the conversation, and the one with the list's own fields.
          assert.strictEqual(rowsWritten() - before, 2)
        }),
      async () => databaseOver(file)
    )
  })

  it.effect("takes little more room than what it says", () => {
    const file = new DatabaseSync(":memory:")
    return withDatabase(
      (database, cache) =>
        Effect.gen(function* () {
          const [thread] = list.threads
          const threads = Array.from(Array(300).keys(), (index) => ({
            ...thread!,
            id: ThreadId.make(`${index}`),
            title: "借款合同纠纷".repeat(50)
          }))
          yield* cache.saveShell(office, { ...list, threads })
          const [shell] = yield* database.inspectCaches
          assert.isBelow(file.serialize().length / shell!.payloadBytes, 2)
        }),
      async () => databaseOver(file)
    )
  })

  it.effect("is still read as older versions stored it, until it is saved again", () =>
    withDatabase((database, cache) =>
      Effect.gen(function* () {
        const record = { schemaVersion: 1, environmentId: office, snapshot: list }
        yield* database.saveCache(office, "shell", "snapshot", 1, JSON.stringify(record))
        const old = Option.getOrThrow(yield* cache.loadShell(office))
        assert.deepStrictEqual(old, list)
        yield* cache.saveShell(office, old, old)
        assert.isTrue(Option.isNone(yield* database.loadCache(office, "shell", "snapshot")))
        assert.deepStrictEqual(contents(yield* cache.loadShell(office)), contents(Option.some(list)))
      })
    )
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

  it.effect("of a conversation is read as it was saved", () =>
    withDatabase((_, cache) =>
      Effect.gen(function* () {
        const message = {
          id: "m",
          role: "user",
          text: "看看借条",
          attachments: [
            { type: "file", id: "a", name: "借条.pdf", mimeType: "application/pdf", sizeBytes: 3 }
          ],
          turnId: null,
          streaming: false,
          createdAt: at(1),
          updatedAt: at(1)
        }
        const activity = {
          id: "a",
          tone: "tool",
          kind: "tool.completed",
          summary: "读了借条",
          payload: { data: { item: { command: ["cat", "借条.md"], exitCode: 0 } } },
          turnId: "turn",
          createdAt: at(2)
        }
        const saved = snapshotFixture(7, { thread: { messages: [message], activities: [activity] } })
        yield* cache.saveThread(office, saved)
        assert.deepStrictEqual(yield* cache.loadThread(office, saved.thread.id), Option.some(saved))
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
