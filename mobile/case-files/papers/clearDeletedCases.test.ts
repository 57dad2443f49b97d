import { assert, it } from "@effect/vitest"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import { vi } from "vitest"
import { make, MobileDatabase } from "../../persistence/database/MobileDatabase"
import { make as makeCacheStore } from "../../persistence/database/MobileEnvironmentCacheStore"
import { openDatabase } from "../../platform/storage/databases/database"
import { files } from "../../platform/storage/files/files"
import { chooseCaseFile, clearCaseFileCache } from "../cache/caseFileCache"
import { caseFileDirectory, recordCachedCaseFile } from "../cache/caseFileManifest"
import { caseFileCacheName, type CaseFileRef } from "../cache/caseFilePlace"
import { caseAddress } from "../caseOfAnswer"
import { clearDeletedCases } from "./clearDeletedCases"
import { isSaved } from "./paper"
import { papersOnPhone } from "./papersOnPhone"

const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]

const database = Layer.effect(
  MobileDatabase,
  make(() => openDatabase(""))
)

type OwnFile = Omit<CaseFileRef, "exportFormat"> & { readonly cwd: string; readonly exportFormat?: "docx" }

const keepFile = async (file: OwnFile, isChosen = false) => {
  const name = file.relativePath.replace("md", file.exportFormat ?? "md")
  const entry = {
    ...file,
    version: "1",
    name,
    cacheFileName: caseFileCacheName(file, "1", name),
    totalBytes: 4,
    mimeType: "application/octet-stream",
    savedAt: "2026-03-02T02:10:00.000Z"
  }
  await files.write(`${caseFileDirectory(file.environmentId)}/${entry.cacheFileName}`, "file")
  await recordCachedCaseFile(file.environmentId, entry)
  if (isChosen) await chooseCaseFile(file)
}

const keepText = (path: string) =>
  Effect.flatMap(MobileDatabase, ({ saveCache }) =>
    saveCache(office, "case-text", JSON.stringify(["/cases/loan", path]), 1, "{}")
  )

const detailOf = (id: string) => JSON.stringify(["case-detail", office, id, "overview"])

/** What was read of a case, with two papers that the lawyer has saved, and the same scan on another computer. */
const keepPapers = Effect.gen(function* () {
  const inLoan = (name: string) => ({
    environmentId: office,
    cwd: "/cases/loan",
    relativePath: `/cases/loan/${name}`
  })
  const { saveCache } = yield* MobileDatabase
  for (const id of ["loan", "divorce"]) yield* saveCache(office, "case-list", detailOf(id), 1, "{}")
  yield* keepText("/cases/loan/读过.md")
  yield* keepText("/cases/loan/存过.md")
  yield* Effect.promise(async () => {
    await clearCaseFileCache()
    await keepFile(inLoan("看过.png"))
    await keepFile({ environmentId: office, cwd: caseAddress("loan"), relativePath: "证据/看过.pdf" })
    await keepFile(inLoan("存过.pdf"), true)
    await keepFile({ ...inLoan("存过.md"), exportFormat: "docx" }, true)
    await keepFile({ environmentId: office, cwd: "/cases/divorce", relativePath: "/cases/divorce/看过.png" })
    await keepFile({ ...inLoan("看过.png"), environmentId: home })
  })
})

const saved = Effect.map(papersOnPhone(office), (papers) =>
  papers
    .filter(isSaved)
    .map(({ path }) => path.replace("/cases/", ""))
    .toSorted()
)

const before = shellSnapshotFixture({ sequence: 7, projects: ["loan", "divorce"] })
const deleted = shellSnapshotFixture({ sequence: 8, projects: ["divorce"] })
const moved = {
  ...before,
  snapshotSequence: 9,
  projects: [{ ...before.projects[0]!, workspaceRoot: "/cases/closed/loan" }, before.projects[1]!]
}
const withFolder = (workspaceRoot: string): OrchestrationShellSnapshot => ({
  ...deleted,
  projects: [...deleted.projects, { ...before.projects[0]!, id: "other" as never, workspaceRoot }]
})
const worksIn = (worktreePath: string): OrchestrationShellSnapshot => ({
  ...deleted,
  threads: [{ ...shellSnapshotFixture({ threads: ["t@divorce"] }).threads[0]!, worktreePath }]
})

const ALL = [
  "divorce/看过.png",
  "loan/存过.md",
  "loan/存过.pdf",
  "loan/看过.png",
  "loan/读过.md",
  "证据/看过.pdf"
]
const HERS = ["divorce/看过.png", "loan/存过.md", "loan/存过.pdf"]

it.effect.each<[string, OrchestrationShellSnapshot, ReadonlyArray<string>]>([
  ["goes with a case that was deleted", deleted, HERS],
  ["stays if the list is not whole", { ...deleted, leftOut: 1 }, ALL],
  [
    "stays if a computer that has just started does not list all yet",
    { ...deleted, snapshotSequence: 7 },
    ALL
  ],
  ["stays if the case is there again", { ...before, snapshotSequence: 9 }, ALL],
  ["stays if the case was moved", moved, ALL],
  ["stays if another case has the folder", withFolder("/cases/loan"), ALL],
  ["stays if the folder lies in that of another case", withFolder("/Cases/"), ALL],
  ["stays if a conversation works in the folder", worksIn("/cases/loan"), ALL],
  ["goes if only the name of another folder begins alike", withFolder("/cases/lo"), HERS]
])("what was looked at %s", ([, list, left]) =>
  Effect.gen(function* () {
    const cache = yield* makeCacheStore
    yield* keepPapers
    yield* cache.saveShell(office, before)
    yield* cache.saveShell(office, deleted, before)
    yield* clearDeletedCases(office, list, [])
    assert.deepStrictEqual(yield* saved, left)
    assert.strictEqual((yield* papersOnPhone(home)).length, 1)
  }).pipe(Effect.provide(database))
)

it.effect("nothing goes with a case that its computer lacks since it was restored from a backup", () =>
  Effect.gen(function* () {
    const cache = yield* makeCacheStore
    yield* keepPapers
    yield* cache.saveShell(office, { ...deleted, snapshotSequence: 3 }, before)
    yield* clearDeletedCases(office, { ...deleted, snapshotSequence: 900 }, [])
    assert.deepStrictEqual(yield* saved, ALL)
  }).pipe(Effect.provide(database))
)

it.effect("what is open stays until it is closed, and what is on its way goes once it has come", () =>
  Effect.gen(function* () {
    const cache = yield* makeCacheStore
    yield* keepPapers
    yield* cache.saveShell(office, deleted, before)
    const coming = { environmentId: office, cwd: "/cases/loan", relativePath: "/cases/loan/看过.png" }
    yield* clearDeletedCases(office, deleted, [coming])
    assert.deepStrictEqual(yield* saved, [...HERS, "loan/看过.png"])
    yield* clearDeletedCases(office, deleted, [])
    assert.deepStrictEqual(yield* saved, HERS)
    const details = yield* (yield* MobileDatabase).describeCache(office, "case-list")
    assert.deepStrictEqual(
      details.map(({ cacheKey }) => cacheKey),
      [detailOf("divorce")]
    )
  }).pipe(Effect.provide(database))
)

it.effect("nothing goes while it cannot be read what she has saved", () =>
  Effect.gen(function* () {
    const cache = yield* makeCacheStore
    yield* keepPapers
    yield* cache.saveShell(office, deleted, before)
    const disk = vi.spyOn(files, "readText").mockRejectedValue(new Error("the disk is busy"))
    yield* Effect.exit(clearDeletedCases(office, deleted, []))
    disk.mockRestore()
    assert.deepStrictEqual(yield* saved, ALL)
    yield* clearDeletedCases(office, deleted, [])
    assert.deepStrictEqual(yield* saved, HERS)
  }).pipe(Effect.provide(database))
)

it.effect("what she has saved is there also after the phone's cache was emptied", () =>
  Effect.gen(function* () {
    const cache = yield* makeCacheStore
    yield* keepPapers
    yield* cache.saveShell(office, deleted, before)
    yield* Effect.promise(() => files.remove("cache/case-files"))
    yield* clearDeletedCases(office, deleted, [])
    assert.deepStrictEqual(yield* saved, ["loan/存过.md", "loan/存过.pdf"])
  }).pipe(Effect.provide(database))
)
