import { assert, it as effectIt } from "@effect/vitest"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { afterEach, expect, it, vi } from "vitest"
import { clearCaseFileCache, inspectCaseFileCache } from "../../case-files/cache/caseFileCache"
import { noteRemoved } from "../../persistence/connections/removedComputers"
import { make, MobileDatabase } from "../../persistence/database/MobileDatabase"
import { layer as secureStorageLayer } from "../../persistence/MobileSecureStorage"
import { openDatabase } from "../../platform/storage/databases/database"
import { files } from "../../platform/storage/files/files"
import { folderOfId } from "../../platform/storage/files/folderOfId"
import { clearAutomaticClientCaches, inspectAutomaticCaches } from "./automaticCaches"
import { clearForgotten } from "./clearForgotten"
import { formatStorageBytes } from "./formatStorageBytes"

it.each([
  [NaN, "0 B"],
  [-1, "0 B"],
  [1023, "1023 B"],
  [1024, "1.0 KB"],
  [1280, "1.3 KB"],
  [10_239, "10.0 KB"],
  [10_240, "10 KB"],
  [10_752, "11 KB"],
  [1_048_575, "1024 KB"],
  [1_048_576, "1.0 MB"],
  [1_073_741_823, "1024 MB"],
  [1_610_612_736, "1.5 GB"],
  [2 ** 40, "1024.0 GB"]
])("%d bytes read %s", (bytes, text) => {
  expect(formatStorageBytes(bytes)).toBe(text)
})

afterEach(() => vi.restoreAllMocks())

const [office, dots] = [EnvironmentId.make("office"), EnvironmentId.make("..")]

/** A computer's id is whatever the computer says. */
const prepare = Effect.gen(function* () {
  const database = yield* MobileDatabase
  yield* Effect.promise(async () => {
    await files.remove("cache/attachments")
    await files.write(`${folderOfId("cache/attachments", office)}/a.pdf`, "a")
    await files.write(`${folderOfId("cache/attachments", dots)}/b.pdf`, "b")
    await files.write("document/composer-attachments/c.pdf", "c")
  })
  for (const environmentId of [office, dots]) {
    yield* database.saveCache(environmentId, "shell", "snapshot", 1, "四个字节")
    yield* database.saveCache(environmentId, "workbench", "day", 1, "x")
  }
})

const left = Effect.gen(function* () {
  const { environments } = yield* inspectAutomaticCaches
  const folders = yield* Effect.promise(() => files.list("cache/attachments"))
  return [environments.map(({ environmentId }) => environmentId), folders.map(({ name }) => name).toSorted()]
})

const database = Layer.effect(
  MobileDatabase,
  make(() => openDatabase(":memory:"))
)

effectIt.effect("clears one computer, then all, and nothing that was typed", () =>
  Effect.gen(function* () {
    yield* prepare
    assert.deepStrictEqual(yield* inspectAutomaticCaches, {
      recordCount: 4,
      payloadBytes: 26,
      environments: [
        { environmentId: dots, recordCount: 2, payloadBytes: 13 },
        { environmentId: office, recordCount: 2, payloadBytes: 13 }
      ]
    })
    yield* clearAutomaticClientCaches(dots)
    assert.deepStrictEqual(yield* left, [[office], ["office"]])
    yield* clearAutomaticClientCaches()
    assert.deepStrictEqual(yield* left, [[], []])
    assert.strictEqual(
      yield* Effect.promise(() => files.readText("document/composer-attachments/c.pdf")),
      "c"
    )
  }).pipe(Effect.provide(database))
)

effectIt.effect(
  "clears what a removed computer has left, but nothing of one that is only missing from the list",
  () =>
    Effect.gen(function* () {
      yield* prepare
      const registry = {
        entries: yield* SubscriptionRef.make(new Map()),
        catalogStatus: yield* SubscriptionRef.make("ready")
      }
      const clear = Effect.provideService(
        clearForgotten,
        EnvironmentRegistry,
        registry as unknown as EnvironmentRegistry["Service"]
      )
      yield* clear
      assert.strictEqual((yield* left)[0]?.length, 2)

      yield* noteRemoved(dots)
      yield* SubscriptionRef.set(registry.catalogStatus, "unreadable")
      yield* clear
      assert.strictEqual((yield* left)[0]?.length, 2)
      yield* SubscriptionRef.set(registry.catalogStatus, "ready")
      yield* clear
      assert.deepStrictEqual(yield* left, [[office], ["office"]])

      // Another lawyer takes over the phone, and pairs one of the same computers.
      yield* prepare
      yield* noteRemoved(office, dots)
      yield* SubscriptionRef.set(registry.entries, new Map([[dots, {}]]))
      yield* clear
      assert.deepStrictEqual(yield* left, [[dots], ["%2E%2E"]])
      yield* SubscriptionRef.set(registry.entries, new Map())
      yield* clear
      assert.deepStrictEqual(yield* left, [[dots], ["%2E%2E"]])
    }).pipe(Effect.provide(Layer.merge(database, secureStorageLayer)))
)

effectIt.effect("keeps the rows of files that could not be deleted", () =>
  Effect.gen(function* () {
    yield* prepare
    vi.spyOn(files, "remove").mockRejectedValue(new Error("busy"))
    yield* Effect.flip(clearAutomaticClientCaches())
    assert.deepStrictEqual(yield* left, [
      [dots, office],
      ["%2E%2E", "office"]
    ])
  }).pipe(Effect.provide(database))
)

it("counts the documents kept on the phone, not what lies beside them", async () => {
  await files.write("cache/case-files/office/案件/起诉状.docx", "123")
  await files.write("cache/case-files/office/合同.pdf", "12")
  await files.write("cache/case-files/office/manifest.json", "{}")
  expect(await inspectCaseFileCache()).toEqual({ fileCount: 2, totalBytes: 5 })
  await clearCaseFileCache()
  expect(await inspectCaseFileCache()).toEqual({ fileCount: 0, totalBytes: 0 })
})
