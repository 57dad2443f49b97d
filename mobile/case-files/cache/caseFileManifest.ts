import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { LEFT_OUT, withEntries } from "@quarnix/contracts/schema"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import {
  CASE_FILE_CHUNK_CACHE_DIRECTORY,
  CASE_FILE_FOLDERS,
  CASE_FILE_MANIFESTS
} from "../../persistence/caseFileFolders"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { folderOfId } from "../../platform/storage/files/folderOfId"
import { caseFileCacheKey, isCaseFileCacheName, paperPlace, placeInName } from "./caseFilePlace"

// The list of what the cached files are, because their own names do not tell.

export const MANIFEST_NAME = "manifest.json"

const Entry = Schema.Struct({
  environmentId: Schema.String,
  cwd: Schema.optionalKey(Schema.String),
  relativePath: Schema.String,
  exportFormat: Schema.optionalKey(Schema.Literals(["docx", "pdf"])),
  version: Schema.String,
  cacheFileName: Schema.String,
  totalBytes: Schema.Int.check(Schema.isGreaterThanOrEqualTo(0)),
  mimeType: Schema.String,
  name: Schema.String,
  /** When the file came from the computer, in ISO 8601. */
  savedAt: Schema.String,
  /** For a paper that the phone shows as text: the version of that text when this file came from the computer. */
  textVersion: Schema.optionalKey(Schema.String),
  /** True if the lawyer has saved the file herself. Earlier versions did not note that, so all of their files count as saved. */
  isChosen: Schema.Boolean.pipe(Schema.withDecodingDefaultKey(Effect.succeed(true))),
  /** True if the computer has begun to send a newer version that has not arrived completely. */
  isOutdated: Schema.optionalKey(Schema.Boolean)
})
export type CaseFileCacheEntry = typeof Entry.Type

/** An entry that only a later version of the app can read costs none of the others. */
const CaseFileCacheManifest = Schema.fromJsonString(
  withEntries(Schema.Struct({ ...LEFT_OUT, entries: Schema.Array(Entry) }), { entries: Entry })
)

export const caseFileDirectory = (environmentId: string): FilePath =>
  folderOfId(CASE_FILE_CHUNK_CACHE_DIRECTORY, environmentId)

const manifestDirectory = (environmentId: string): FilePath => folderOfId(CASE_FILE_MANIFESTS, environmentId)

/** Both folders in which files of a computer lie. */
export const foldersOfComputer = (environmentId: string): ReadonlyArray<FilePath> =>
  CASE_FILE_FOLDERS.map((folder) => folderOfId(folder, environmentId))

type StoredFile = Pick<CaseFileCacheEntry, "cacheFileName" | "environmentId" | "totalBytes">

/** The path of a file. Null for one that is incomplete, or that the system has deleted to free space. */
export const findFile = async (file: StoredFile): Promise<FilePath | null> => {
  for (const folder of foldersOfComputer(file.environmentId)) {
    const path: FilePath = `${folder}/${file.cacheFileName}`
    if ((await files.info(path))?.size === file.totalBytes) return path
  }
  return null
}

/** Copies a file that the lawyer has saved out of the cache. If there is no room for a second copy, the first one has to do. */
const copyIfSaved = async ({ cacheFileName, environmentId, isChosen }: CaseFileCacheEntry): Promise<void> => {
  const copy: FilePath = `${manifestDirectory(environmentId)}/${cacheFileName}`
  if (!isChosen || (await files.info(copy)) !== null) return
  await files.copy(`${caseFileDirectory(environmentId)}/${cacheFileName}`, copy).catch(() => undefined)
}

/** A manifest with invalid content counts as empty. The next download writes a new one. */
export const readManifest = async (
  environmentId: EnvironmentId
): Promise<ReadonlyArray<CaseFileCacheEntry>> => {
  const text =
    (await files.readText(`${manifestDirectory(environmentId)}/${MANIFEST_NAME}`)) ??
    (await files.readText(`${caseFileDirectory(environmentId)}/${MANIFEST_NAME}`))
  const { entries } = Option.getOrElse(Schema.decodeOption(CaseFileCacheManifest)(text ?? ""), () => ({
    entries: []
  }))
  return entries.filter(
    (entry) =>
      // The file name becomes part of a path, so it must be one that the cache has given.
      entry.environmentId === environmentId && isCaseFileCacheName(entry.cacheFileName)
  )
}

const keyOf = (entry: Omit<CaseFileCacheEntry, "isChosen">) =>
  caseFileCacheKey({ ...entry, environmentId: entry.environmentId as EnvironmentId })

const writeManifest = (environmentId: EnvironmentId, entries: ReadonlyArray<CaseFileCacheEntry>) =>
  files.write(
    `${manifestDirectory(environmentId)}/${MANIFEST_NAME}`,
    JSON.stringify({ schemaVersion: 1, entries })
  )

/** Writes the entries, and deletes the files that none of them names any more. */
const replaceEntries = async (
  environmentId: EnvironmentId,
  before: ReadonlyArray<CaseFileCacheEntry>,
  entries: ReadonlyArray<CaseFileCacheEntry>
): Promise<void> => {
  await writeManifest(environmentId, entries)
  const named = new Set(entries.map(({ cacheFileName }) => cacheFileName))
  for (const { cacheFileName } of before) {
    if (named.has(cacheFileName)) continue
    for (const folder of foldersOfComputer(environmentId)) {
      await files.remove(`${folder}/${cacheFileName}`).catch(() => undefined)
    }
  }
}

/**
 * Records a file that has come. It replaces the entry and the copy of its earlier version. If the lawyer had saved that one
 * herself, the new one counts as saved, too.
 */
export const recordCachedCaseFile = async (
  environmentId: EnvironmentId,
  came: Omit<CaseFileCacheEntry, "isChosen">
): Promise<void> => {
  const before = await readManifest(environmentId)
  const known = before.find((each) => keyOf(each) === keyOf(came))
  const entry = { ...came, isChosen: known?.isChosen ?? false }
  const entries = [...before.filter((each) => each !== known), entry]
  await replaceEntries(environmentId, before, entries)
  await copyIfSaved(entry)
}

/** Where the papers lie that the lawyer has saved herself in any form, also if the system has emptied its cache since. */
export const chosenPlaces = (entries: ReadonlyArray<CaseFileCacheEntry>): ReadonlySet<string> =>
  new Set(entries.filter(({ isChosen }) => isChosen).map(paperPlace))

/** Removes the files of these papers, except for those that the lawyer has saved herself. */
export const removeLookedAt = async (
  environmentId: EnvironmentId,
  places: ReadonlySet<string>
): Promise<void> => {
  const before = await readManifest(environmentId)
  const chosen = chosenPlaces(before)
  const isGone = (place: string) => places.has(place) && !chosen.has(place)
  const entries = before.filter((entry) => !isGone(paperPlace(entry)))
  if (entries.length < before.length) await replaceEntries(environmentId, before, entries)
}

/** Changes the entry of a file, and gives it back. Undefined if there is none. */
export const noteOfEntry = async (
  environmentId: EnvironmentId,
  key: string,
  note: Partial<Pick<CaseFileCacheEntry, "isChosen" | "isOutdated">>
): Promise<CaseFileCacheEntry | undefined> => {
  const entries = await readManifest(environmentId)
  const known = entries.find((entry) => keyOf(entry) === key)
  if (known === undefined) return undefined
  const noted = { ...known, ...note }
  await writeManifest(environmentId, entries.with(entries.indexOf(known), noted))
  return noted
}

/** Where a new version of a file belongs. That of a saved one never lies in the cache, also if there is no room for a copy. */
export const folderForNext = (
  environmentId: EnvironmentId,
  known: CaseFileCacheEntry | undefined
): FilePath =>
  known?.isChosen === true ? manifestDirectory(environmentId) : caseFileDirectory(environmentId)

/** Notes that the lawyer has saved a file herself, and copies it out of the cache. */
export const saveEntry = async (environmentId: EnvironmentId, key: string): Promise<void> => {
  const saved = await noteOfEntry(environmentId, key, { isChosen: true })
  if (saved !== undefined) await copyIfSaved(saved)
}

/** Reads the list, and brings it out of the cache, where earlier versions had it. */
export const adoptManifest = async (
  environmentId: EnvironmentId
): Promise<ReadonlyArray<CaseFileCacheEntry>> => {
  const entries = await readManifest(environmentId)
  const isAdopted = (await files.info(`${manifestDirectory(environmentId)}/${MANIFEST_NAME}`)) !== null
  if (!isAdopted && entries.length > 0) await writeManifest(environmentId, entries)
  return entries
}

/** Moves a file that the lawyer has saved out of the cache. While it is open, the one in the cache stays, too. */
export const moveSaved = async (entry: CaseFileCacheEntry, isOpen: boolean): Promise<void> => {
  await copyIfSaved(entry)
  const { cacheFileName, environmentId } = entry
  if (isOpen || (await files.info(`${manifestDirectory(environmentId)}/${cacheFileName}`)) === null) return
  await files.remove(`${caseFileDirectory(environmentId)}/${cacheFileName}`)
}

/** Deletes earlier versions of saved files that are still there because the app ended right after a new one had come. */
export const removeReplaced = async (
  environmentId: EnvironmentId,
  entries: ReadonlyArray<CaseFileCacheEntry>
): Promise<void> => {
  const named = new Set(entries.map(({ cacheFileName }) => cacheFileName))
  // A list that was damaged lacks files of other papers. Nothing is known of these, so they stay.
  const places = new Set([...named].map(placeInName))
  const folder = manifestDirectory(environmentId)
  for (const { name } of await files.list(folder)) {
    if (!named.has(name) && places.has(placeInName(name))) await files.remove(`${folder}/${name}`)
  }
}
