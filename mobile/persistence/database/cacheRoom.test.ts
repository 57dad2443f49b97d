import { assert, it } from "@effect/vitest"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as TestClock from "effect/testing/TestClock"
import { readdirSync, statSync } from "node:fs"
import * as path from "node:path"
import { temporaryFolder } from "../../../sandbox/temporaryFolder.testing.ts"
import { openDatabase, type OpenDatabase } from "../../platform/storage/databases/database"
import type { Database } from "../../platform/storage/databases/databaseInTurns"
import { diskDatabasesIn } from "../../platform/storage/databases/diskDatabases.testing"
import { make, MobileDatabase } from "./MobileDatabase"
import { layer as cacheLayer } from "./MobileEnvironmentCacheStore"

const office = EnvironmentId.make("office")

it.effect("clearing gives back the room that was taken, and needs hardly any for that", () => {
  const folder = temporaryFolder()
  const megabytes = () =>
    readdirSync(folder).reduce((sum, name) => sum + statSync(path.join(folder, name)).size, 0) / 1e6
  let most = 0
  const open: OpenDatabase = async (name) => {
    const database = await diskDatabasesIn(folder).openDatabase(name)
    const run: Database["run"] = async (...statement) => {
      const change = await database.run(...statement)
      most = Math.max(most, megabytes())
      return change
    }
    return { ...database, run }
  }
  return Effect.gen(function* () {
    const database = yield* make(open)
    const text = "案情".repeat(20_000)
    for (let index = 0; index < 200; index++) {
      yield* database.saveCache(office, "thread", `${index}`, 3, text)
    }
    const before = most
    assert.isAbove(before, 24)
    yield* database.clearEnvironmentCache(office)
    assert.isBelow(most - before, 8)
    assert.isBelow(megabytes(), 1)
  }).pipe(Effect.scoped)
})

it.effect("of what was looked at, the latest stays; all else stays whatever its age", () => {
  const { openDatabase: open } = diskDatabasesIn(temporaryFolder())
  const start = make(open, 3)
  const threads = ["only read", "old", "newer", "newest"]
  return Effect.gen(function* () {
    yield* Effect.scoped(
      Effect.gen(function* () {
        const { saveCache } = yield* start
        yield* saveCache(office, "shell", "list", 1, "a long list")
        for (const key of threads) {
          yield* TestClock.adjust("1 second")
          yield* saveCache(office, "thread", key, 3, "x")
        }
      })
    )
    yield* TestClock.adjust("2 days")
    const { inspectCaches, loadCache } = yield* start
    yield* loadCache(office, "thread", "only read")
    yield* TestClock.adjust("1 minute")
    yield* Effect.promise(settled)
    assert.deepStrictEqual(
      (yield* inspectCaches).map(({ kind, recordCount }) => [kind, recordCount]),
      [
        ["shell", 1],
        ["thread", 3]
      ]
    )
    assert.isTrue(Option.isNone(yield* loadCache(office, "thread", "old")))
  }).pipe(Effect.scoped)
})

it.effect(
  "what is no longer listed leaves the phone, but for what it keeps of a case that may come back",
  () =>
    Effect.gen(function* () {
      const database = yield* MobileDatabase
      const cache = yield* EnvironmentCacheStore
      const list = shellSnapshotFixture({ projects: ["a", "b"], threads: ["t1@a", "t2@b"] })
      const [a, b] = list.projects
      yield* cache.saveShell(office, list)
      for (const { id } of list.threads) {
        yield* database.saveCache(office, "thread", id, 3, "{}")
        yield* database.saveCache(office, "block-marks", id, 1, "{}")
      }
      for (const { id, workspaceRoot } of [a!, b!]) {
        const detail = JSON.stringify(["case-detail", office, id, "overview"])
        yield* database.saveCache(office, "case-list", detail, 1, "{}")
        yield* database.saveCache(office, "case-text", JSON.stringify([workspaceRoot, "x"]), 1, "{}")
      }
      const later = {
        snapshotSequence: list.snapshotSequence + 1,
        projects: [b!],
        threads: [list.threads[1]!]
      }
      yield* cache.saveShell(office, { ...list, ...later }, list)
      const left = yield* database.inspectCaches
      assert.deepStrictEqual(
        left.flatMap(({ kind, recordCount }) => (kind === "shell" ? [] : [`${kind} ${recordCount}`])),
        ["block-marks 1", "case-list 2", "case-text 2", "thread 1", "unlisted-case 1"]
      )
      assert.isTrue(Option.isSome(yield* database.loadCache(office, "thread", "t2")))
    }).pipe(
      Effect.provide(
        Layer.provideMerge(
          cacheLayer,
          Layer.effect(
            MobileDatabase,
            make(() => openDatabase(""))
          )
        )
      )
    )
)
