import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import type * as Atom from "effect/reactivity/Atom"
import { computersWithCaseFiles } from "../../persistence/caseFileFolders"
import { PAPER_KINDS } from "../../persistence/database/clientCacheKind"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { loadUnlistedCases } from "../../persistence/database/unlistedCases"
import {
  clearCaseFileCache,
  forgetCaseFiles,
  inspectCaseFileCache,
  type KeptCaseFile,
  keptCopy,
  listCachedCaseFiles,
  subscribeCaseFileCache
} from "../cache/caseFileCache"
import { paperPlace } from "../cache/caseFilePlace"
import { isFolderOf } from "./caseOfPaper"
import { storedCaseText } from "./caseTextAtom"
import { isSaved, type KeptForm, type KeptPaper, type Paper } from "./paper"

// Texts lie in the client's database, all else as files with a list of their own. Only this module puts them together.

/** Which papers of a computer to look for: texts by the folder of their case, and files by their paths. */
interface Wanted {
  readonly folder: string
  readonly paths: ReadonlySet<string>
}

export const paperOfEntries = (
  { folder, path }: Pick<Paper, "folder" | "path">,
  entries: ReadonlyArray<KeptCaseFile>,
  text: KeptForm | null
): Paper => ({
  path,
  folder,
  isChosen: entries.some(({ isChosen }) => isChosen),
  forms: {
    ...(text && { text }),
    ...Object.fromEntries(
      entries.map((entry) => {
        const { exportFormat = "file", isOutdated, savedAt, textVersion, totalBytes } = entry
        return [exportFormat, { savedAt, bytes: totalBytes, textVersion, isOutdated, file: keptCopy(entry) }]
      })
    )
  }
})

export const papersOnPhone = Effect.fnUntraced(function* (environmentId: EnvironmentId, wanted?: Wanted) {
  const database = yield* MobileDatabase
  const ofCase = wanted && `[${JSON.stringify(wanted.folder)},`
  const texts = yield* database.describeCache(environmentId, "case-text", ofCase)
  const cached = yield* Effect.promise(() =>
    listCachedCaseFiles(environmentId, wanted && (({ relativePath }) => wanted.paths.has(relativePath)))
  )
  const entriesAt = Map.groupBy(cached, paperPlace)
  const read = texts.map(({ cacheKey, payloadBytes, updatedAt }) => {
    const [folder, path] = JSON.parse(cacheKey) as [folder: string, path: string]
    const place = paperPlace({ cwd: folder, relativePath: path })
    const entries = entriesAt.get(place) ?? []
    entriesAt.delete(place)
    const text = { savedAt: new Date(updatedAt).toISOString(), bytes: payloadBytes }
    return paperOfEntries({ folder, path }, entries, text)
  })
  const others = [...entriesAt.values()].map((entries) => {
    const { cwd: folder, relativePath: path } = entries[0]!
    return paperOfEntries({ folder, path }, entries, null)
  })
  return [...read, ...others]
})

/** All papers of a computer that are on the phone. Of each one it is known whether the computer has deleted its case. */
export const papersWithCases = Effect.fnUntraced(function* (environmentId: EnvironmentId) {
  const deleted = (yield* loadUnlistedCases(environmentId)).filter(({ isDeleted }) => isDeleted)
  return (yield* papersOnPhone(environmentId)).map((paper): KeptPaper => {
    const deletedCase = deleted.find((each) => isFolderOf(paper.folder, each))
    return { ...paper, environmentId, deletedCase }
  })
})

/** Has a cell read papers again whenever one was kept, and after they were cleared. */
export const followPapers = (get: Atom.AtomContext): void => {
  get(storedCaseText.savesAtom)
  get.addFinalizer(subscribeCaseFileCache(() => get.refreshSelf()))
}

/** The computers whose papers are on the phone, also those that are no longer paired. */
export const computersWithPapers = Effect.gen(function* () {
  const database = yield* MobileDatabase
  const withFiles = yield* Effect.tryPromise(computersWithCaseFiles)
  const rows = yield* database.inspectCaches
  const ids = [
    ...withFiles,
    ...rows.flatMap(({ environmentId, kind }) => (PAPER_KINDS.includes(kind) ? [environmentId] : []))
  ]
  return [...new Set(ids)].map((id) => EnvironmentId.make(id))
})

export interface PapersSummary {
  /** The number of papers that can be read without their computers. */
  readonly paperCount: number
  /** How many of them belong to cases that the computers have deleted, and may exist nowhere else. */
  readonly ofDeletedCases: number
  /** Includes the Word and PDF files that were made from texts. */
  readonly totalBytes: number
}

export const inspectPapers = Effect.gen(function* () {
  const papers = (yield* Effect.forEach(yield* computersWithPapers, papersWithCases)).flat()
  const { totalBytes } = yield* Effect.tryPromise(inspectCaseFileCache)
  const texts = papers.reduce((sum, { forms }) => sum + (forms.text?.bytes ?? 0), 0)
  const saved = papers.filter(isSaved)
  return {
    paperCount: saved.length,
    ofDeletedCases: saved.filter(({ deletedCase }) => deletedCase !== undefined).length,
    totalBytes: totalBytes + texts
  }
})

/** Deletes the papers of one computer or of all, in every form. */
export const clearPapers = Effect.fnUntraced(function* (environmentId?: EnvironmentId) {
  // The texts go first: clearing the files is what makes lists of papers look again.
  yield* (yield* MobileDatabase).clearCacheKinds(PAPER_KINDS, environmentId)
  yield* Effect.tryPromise(() => clearCaseFileCache(environmentId))
})

/** Deletes papers that were only looked at, in every form. */
export const forgetPapers = Effect.fnUntraced(function* (
  environmentId: EnvironmentId,
  papers: ReadonlyArray<Paper>
) {
  const database = yield* MobileDatabase
  for (const { folder, forms, path } of papers) {
    if (forms.text === undefined) continue
    yield* database.removeCache(environmentId, "case-text", JSON.stringify([folder, path]))
  }
  const places = papers.map(({ folder: cwd, path: relativePath }) => paperPlace({ cwd, relativePath }))
  yield* Effect.tryPromise(() => forgetCaseFiles(environmentId, new Set(places)))
})
