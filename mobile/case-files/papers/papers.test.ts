import { assert, it } from "@effect/vitest"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import { make, MobileDatabase } from "../../persistence/database/MobileDatabase"
import { saveUnlistedCases } from "../../persistence/database/unlistedCases"
import { openDatabase } from "../../platform/storage/databases/database"
import { files } from "../../platform/storage/files/files"
import { clearAutomaticClientCaches, inspectAutomaticCaches } from "../../settings/storage/automaticCaches"
import { isSaved } from "./paper"
import { clearPapers, inspectPapers, papersOnPhone } from "./papersOnPhone"

const office = EnvironmentId.make("office")

const database = Layer.effect(
  MobileDatabase,
  make(() => openDatabase(""))
)

/** The stored rows are written out, because phones still have what earlier versions of the app stored. */
const TEXT_KEY = '["/cases/loan","/cases/loan/和解协议.md"]'
const TEXT =
  '{"schemaVersion":1,"fetchedAt":"2026-03-02T02:10:00.000Z","snapshot":{"relativePath":"/cases/loan/和解协议.md","contents":"250,000","byteLength":7,"truncated":false}}'
const MANIFEST = `{"schemaVersion":1,"entries":[
{"environmentId":"office","cwd":"/cases/loan","relativePath":"/cases/loan/和解协议.md","exportFormat":"docx","version":"4-1772416800000","cacheFileName":"6b04cf699e325d34-b65a41f47c6756ab.docx","totalBytes":4,"mimeType":"application/msword","name":"和解协议.docx","savedAt":"2026-03-02T02:11:00.000Z"},
{"environmentId":"office","cwd":"/cases/loan","relativePath":"/cases/loan/催款函.md","exportFormat":"docx","version":"4-1772416800000","cacheFileName":"ef734313b53aaae9-b65a41f47c6756ab.docx","totalBytes":4,"mimeType":"application/msword","name":"催款函.docx","savedAt":"2026-03-02T02:12:00.000Z"},
{"environmentId":"office","cwd":"/cases/loan","relativePath":"/cases/loan/证据/借条.png","version":"4-1772416800000","cacheFileName":"d3ee14c6bc824c45-b65a41f47c6756ab.png","totalBytes":4,"mimeType":"image/png","name":"借条.png","savedAt":"2026-03-02T02:13:00.000Z"}]}`

const savedPaths = Effect.map(papersOnPhone(office), (papers) =>
  papers.flatMap((paper) => (isSaved(paper) ? [paper.path] : []))
)

it.effect("papers kept by an earlier version stay until they are cleared themselves, in every form", () =>
  Effect.gen(function* () {
    const { saveCache } = yield* MobileDatabase
    yield* saveCache(office, "case-text", TEXT_KEY, 1, TEXT)
    yield* saveCache(office, "case-folder", "[]", 1, "{}")
    yield* Effect.promise(async () => {
      await files.write("cache/case-files/office/manifest.json", MANIFEST)
      for (const [name] of MANIFEST.matchAll(/[\da-f]{16}-[\da-f]{16}\.\w+/g))
        await files.write(`cache/case-files/office/${name}`, "file")
    })

    // The demand is not among them: only its Word file is left, which no page can show.
    const readable = ["/cases/loan/和解协议.md", "/cases/loan/证据/借条.png"]
    assert.deepStrictEqual(yield* savedPaths, readable)
    const loan = { id: "loan", title: "借款", workspaceRoot: "/cases/loan", listedAt: 1, isDeleted: true }
    yield* saveUnlistedCases(office, [loan])
    const totalBytes = 12 + Buffer.byteLength(TEXT)
    assert.deepStrictEqual(yield* inspectPapers, { paperCount: 2, ofDeletedCases: 2, totalBytes })
    assert.strictEqual((yield* inspectAutomaticCaches).recordCount, 1)
    yield* clearAutomaticClientCaches()
    assert.strictEqual((yield* inspectAutomaticCaches).recordCount, 0)
    assert.deepStrictEqual(yield* savedPaths, readable)

    const [settlement] = yield* papersOnPhone(office)
    assert.strictEqual(settlement?.isChosen, true)
    assert.strictEqual(settlement?.forms.docx?.savedAt, "2026-03-02T02:11:00.000Z")
    yield* clearPapers()
    assert.deepStrictEqual(yield* inspectPapers, { paperCount: 0, ofDeletedCases: 0, totalBytes: 0 })
    assert.deepStrictEqual(yield* papersOnPhone(office), [])
  }).pipe(Effect.provide(database))
)
