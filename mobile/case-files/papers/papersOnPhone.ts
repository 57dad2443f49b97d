import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { files } from "../../platform/storage/files/files"
import { clearCaseFileCache, inspectCaseFileCache, listCachedCaseFiles } from "../cache/caseFileCache"
import { CASE_FILE_CHUNK_CACHE_DIRECTORY } from "../cache/caseFileManifest"
import { paperPlace } from "../cache/caseFilePlace"
import { isSaved, type KeptForm, type Paper, type PaperForm } from "./paper"

// Texts lie in the client's database, all else as files with a list of their own. Nobody but this module puts them together.

/** Of the papers of one computer, those in the folder of a case, or those at these paths. */
interface Wanted {
  readonly folder: string
  readonly paths: ReadonlySet<string>
}

export const papersOnPhone = Effect.fnUntraced(function* (environmentId: EnvironmentId, wanted?: Wanted) {
  const database = yield* MobileDatabase
  const ofCase = wanted && `[${JSON.stringify(wanted.folder)},`
  const texts = yield* database.describeCache(environmentId, "case-text", ofCase)
  const cached = yield* Effect.promise(() =>
    listCachedCaseFiles(environmentId, wanted && (({ relativePath }) => wanted.paths.has(relativePath)))
  )
  const papers = new Map<string, Paper>()
  const add = (place: string, path: string, form: PaperForm, kept: KeptForm) =>
    papers.set(place, { path, forms: { ...papers.get(place)?.forms, [form]: kept } })
  for (const { cacheKey, payloadBytes, updatedAt } of texts) {
    const [cwd, relativePath] = JSON.parse(cacheKey) as [folder: string, path: string]
    const savedAt = new Date(updatedAt).toISOString()
    add(paperPlace({ cwd, relativePath }), relativePath, "text", { savedAt, bytes: payloadBytes })
  }
  for (const entry of cached) {
    const { exportFormat = "file", relativePath, savedAt, totalBytes } = entry
    add(paperPlace(entry), relativePath, exportFormat, { savedAt, bytes: totalBytes })
  }
  return [...papers.values()]
})

/** Also those that are no longer paired, if anything was left of them. */
export const computersWithPapers = Effect.gen(function* () {
  const database = yield* MobileDatabase
  const folders = yield* Effect.tryPromise(() => files.list(CASE_FILE_CHUNK_CACHE_DIRECTORY))
  const rows = yield* database.inspectCaches
  const ids = [
    ...folders.map(({ name }) => decodeURIComponent(name)),
    ...rows.flatMap(({ environmentId, kind }) => (kind === "case-text" ? [environmentId] : []))
  ]
  return [...new Set(ids)].map((id) => EnvironmentId.make(id))
})

export interface PapersSummary {
  /** Those that can be read without their computers. */
  readonly paperCount: number
  /** With all that was made of them to be given away. */
  readonly totalBytes: number
}

export const inspectPapers = Effect.gen(function* () {
  const papers = (yield* Effect.forEach(yield* computersWithPapers, (id) => papersOnPhone(id))).flat()
  const { totalBytes } = yield* Effect.tryPromise(inspectCaseFileCache)
  const texts = papers.reduce((sum, { forms }) => sum + (forms.text?.bytes ?? 0), 0)
  return { paperCount: papers.filter(isSaved).length, totalBytes: totalBytes + texts }
})

/** In every form, of one computer or of all. */
export const clearPapers = Effect.fnUntraced(function* (environmentId?: EnvironmentId) {
  yield* Effect.tryPromise(() => clearCaseFileCache(environmentId))
  yield* (yield* MobileDatabase).clearCacheKinds(["case-text"], environmentId)
})
