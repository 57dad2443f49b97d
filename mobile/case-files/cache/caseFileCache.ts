import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import { makeListeners } from "@quarnix/shared/listeners"
import { makeTurns } from "@quarnix/shared/turns"
import { isConnectionFailure } from "../../connection/connectionFailure"
import { CASE_FILE_FOLDERS, computersWithCaseFiles } from "../../persistence/caseFileFolders"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import {
  DownloadCancelled,
  firstPieceBytes,
  writeChunkedFile
} from "../../platform/storage/files/writeChunkedFile"
import { visibleRpcError } from "./caseFileErrors"
import {
  adoptManifest,
  caseFileDirectory,
  type CaseFileCacheEntry,
  chosenPlaces,
  findFile,
  folderForNext,
  foldersOfComputer,
  noteOfEntry,
  MANIFEST_NAME,
  moveSaved,
  readManifest,
  recordCachedCaseFile,
  removeLookedAt,
  removeReplaced,
  saveEntry
} from "./caseFileManifest"
import { caseFileCacheKey, caseFileCacheName, type CaseFileRef, paperPlace } from "./caseFilePlace"

// Files of cases on this phone. Several callers that want one file share its download. After that it can be read
// without its computer.

export interface CaseFileChunkClient {
  readonly readChunk: (
    wanted: Omit<CaseFileRef, "environmentId"> & { readonly offset: number; readonly length: number }
  ) => Promise<VeskoraFileChunk>
}

export interface LocalCaseFile {
  readonly path: FilePath
  /** The name under which the file is shown and saved. */
  readonly name: string
  readonly mimeType: string
  readonly totalBytes: number
  /** The version of the text that the file was made from, if the computer has just said it. */
  readonly textVersion?: string | undefined
  /** Set for a copy that the phone had already. The file may have changed on the computer. */
  readonly offlineCopy?: {
    /** When the copy came from the computer, in ISO 8601. */
    readonly savedAt: string
  }
}

type OnProgress = (received: number, total: number) => void

export interface EnsureLocalCaseFileOptions extends CaseFileRef {
  readonly client: CaseFileChunkClient
  readonly name: string
  readonly chunkBytes: number
  /**
   * Called once the file has come. Gives the version of the text that the file was made from, or undefined if that is not certain.
   * Kept with a Word file, it tells later which text is in there.
   */
  readonly madeFrom?: (() => Promise<string | undefined>) | undefined
  /** Ends the waiting of this caller. The download is cancelled once no caller waits for it any more. */
  readonly signal?: AbortSignal | undefined
  readonly onProgress?: OnProgress | undefined
}

interface CaseFileFlight {
  readonly environmentId: EnvironmentId
  readonly file: Promise<LocalCaseFile>
  readonly controller: AbortController
  readonly listeners: Set<OnProgress>
  progress: readonly [received: number, total: number] | null
  waiting: number
}

const downloads = new Map<string, CaseFileFlight>()

const cancelled = () => new DownloadCancelled("文件下载已取消。")

/** Changes of a manifest take turns, so that of two files that arrive at once none is lost. */
const withManifestLock = makeTurns()

/**
 * Runs a step of a download under the lock. Clearing the cache holds the lock while it waits for cancelled downloads to end,
 * so these must not wait for the lock.
 */
const aloneUnless = <A>(signal: AbortSignal, task: () => Promise<A>): Promise<A> => {
  if (signal.aborted) throw cancelled()
  return withManifestLock(async () => {
    if (signal.aborted) throw cancelled()
    return task()
  })
}

/** Rejects as soon as the download is cancelled, without waiting for the computer's answer. */
const unlessCancelled = <A>(signal: AbortSignal, answer: Promise<A>): Promise<A> =>
  new Promise((resolve, reject) => {
    const cancel = () => reject(cancelled())
    signal.addEventListener("abort", cancel)
    answer.finally(() => signal.removeEventListener("abort", cancel)).then(resolve, reject)
  })

const { subscribe, tell } = makeListeners<[environmentId?: EnvironmentId]>()

/** Calls the listener after each new file and each clearing. Without an id, the files of all computers were cleared. */
export const subscribeCaseFileCache = subscribe

type Wanted = (entry: CaseFileCacheEntry) => boolean

/** A file that is complete on the disk. */
export interface KeptCaseFile extends CaseFileCacheEntry {
  readonly path: FilePath
}

/** Does what `findFile` does, but for many files: listing a folder is as fast as looking at a few of them. */
const findInLists = async (environmentId: EnvironmentId): Promise<typeof findFile> => {
  const paths = new Map<string, FilePath>()
  for (const folder of foldersOfComputer(environmentId)) {
    for (const { name, size } of await files.list(folder)) paths.set(`${size} ${name}`, `${folder}/${name}`)
  }
  return async ({ cacheFileName, totalBytes }) => paths.get(`${totalBytes} ${cacheFileName}`) ?? null
}

const keptFiles = async (
  environmentId: EnvironmentId,
  isWanted: Wanted | undefined
): Promise<ReadonlyArray<KeptCaseFile>> => {
  const entries = await readManifest(environmentId)
  const wanted = isWanted === undefined ? entries : entries.filter(isWanted)
  const find = isWanted === undefined ? await findInLists(environmentId) : findFile
  const found = await Promise.all(wanted.map(async (entry) => ({ ...entry, path: await find(entry) })))
  return found.filter((file): file is KeptCaseFile => file.path !== null)
}

/**
 * The files of a computer that can be read without it. With `isWanted`, only the wanted ones are looked for on the disk:
 * after a year there are thousands.
 */
export const listCachedCaseFiles = (
  environmentId: EnvironmentId,
  isWanted?: Wanted
): Promise<ReadonlyArray<KeptCaseFile>> =>
  withManifestLock(() => keptFiles(environmentId, isWanted)).catch(() => [])

/** The phone's copy of a file, as it last came from the computer. */
export const keptCopy = (file: KeptCaseFile): LocalCaseFile => {
  const { mimeType, name, path, savedAt, totalBytes } = file
  return { path, name, mimeType, totalBytes, offlineCopy: { savedAt } }
}

/** Notes that the lawyer has saved this file herself. */
export const chooseCaseFile = (file: CaseFileRef): Promise<void> =>
  withManifestLock(() => saveEntry(file.environmentId, caseFileCacheKey(file)))

/**
 * Moves what the lawyer has saved out of the cache. Earlier versions left it there, and what is saved now is only copied, since it
 * is open. This needs room for one file at a time.
 */
export const moveSavedCaseFiles = async (open: () => ReadonlyArray<CaseFileRef>): Promise<void> => {
  for (const environmentId of await computersWithCaseFiles()) {
    const entries = await withManifestLock(async () => {
      const listed = await adoptManifest(environmentId)
      // A file that has just come may not be on the list yet.
      const isAnyComing = [...downloads.values()].some((each) => each.environmentId === environmentId)
      if (!isAnyComing) await removeReplaced(environmentId, listed)
      return listed
    })
    const cached = new Set((await files.list(caseFileDirectory(environmentId))).map((file) => file.name))
    for (const entry of entries) {
      if (!entry.isChosen || !cached.has(entry.cacheFileName)) continue
      const isEntry = (paper: CaseFileRef) => paperPlace(paper) === paperPlace(entry)
      // Whoever opens a paper meanwhile waits for one file, and not for all.
      await withManifestLock(() => moveSaved(entry, open().some(isEntry)))
    }
  }
}

const loadLocalCaseFile = async (
  wanted: EnsureLocalCaseFileOptions,
  signal: AbortSignal
): Promise<LocalCaseFile> => {
  const { chunkBytes, client, cwd, environmentId, exportFormat, madeFrom, onProgress, relativePath } = wanted
  const file = {
    ...(cwd !== undefined && { cwd }),
    relativePath,
    ...(exportFormat !== undefined && { exportFormat })
  }
  const visible = (error: unknown) => visibleRpcError(error, exportFormat !== undefined)
  const readChunk = (offset: number, length: number) =>
    unlessCancelled(
      signal,
      client.readChunk({ ...file, offset, length }).catch((error: unknown) => Promise.reject(visible(error)))
    )

  // Taken before the download, because this copy lacks what changes on the computer meanwhile.
  const savedAt = new Date().toISOString()
  let first: VeskoraFileChunk
  try {
    first = await readChunk(0, firstPieceBytes(chunkBytes))
  } catch (error) {
    if (!isConnectionFailure(error) || signal.aborted) throw signal.aborted ? cancelled() : error
    const key = caseFileCacheKey(wanted)
    const isWanted: Wanted = (entry) => caseFileCacheKey({ ...entry, environmentId }) === key
    const [saved] = await listCachedCaseFiles(environmentId, isWanted)
    if (signal.aborted) throw cancelled()
    if (saved === undefined) throw error
    return keptCopy(saved)
  }

  const { mimeType, totalBytes, version } = first
  const name = first.name || wanted.name
  const cacheFileName = caseFileCacheName(file, version, name)
  // Under the lock, because a clearing that is under way may be about to delete the file.
  const found = await aloneUnless(signal, () => findFile({ environmentId, cacheFileName, totalBytes }))
  let path = found
  if (path === null) {
    const known = await aloneUnless(signal, () =>
      noteOfEntry(environmentId, caseFileCacheKey(wanted), { isOutdated: true })
    )
    path = `${folderForNext(environmentId, known)}/${cacheFileName}`
    await writeChunkedFile({
      target: path,
      first,
      chunkBytes,
      readChunk,
      onProgress,
      signal,
      changedMessage: "文件在读取过程中发生变化，请重试。",
      invalidChunkMessage: "电脑端返回了无效的文件分块。"
    })
  }
  const textVersion = madeFrom && (await unlessCancelled(signal, madeFrom()))
  await aloneUnless(signal, () =>
    recordCachedCaseFile(environmentId, {
      environmentId,
      ...file,
      version,
      cacheFileName,
      totalBytes,
      mimeType,
      name,
      savedAt,
      ...(textVersion !== undefined && { textVersion })
    })
  )
  tell(environmentId)
  return { path, name, mimeType, totalBytes, textVersion }
}

const beginDownload = (key: string, wanted: EnsureLocalCaseFileOptions): CaseFileFlight => {
  const controller = new AbortController()
  const listeners = new Set<OnProgress>()
  const onProgress: OnProgress = (...progress) => {
    download.progress = progress
    for (const listener of listeners) listener(...progress)
  }
  const download: CaseFileFlight = {
    environmentId: wanted.environmentId,
    file: loadLocalCaseFile({ ...wanted, onProgress }, controller.signal).finally(() =>
      forgetDownload(key, download)
    ),
    controller,
    listeners,
    progress: null,
    waiting: 0
  }
  downloads.set(key, download)
  return download
}

const forgetDownload = (key: string, download: CaseFileFlight) => {
  if (downloads.get(key) === download) downloads.delete(key)
}

/** The file as it is on its computer now. While that cannot be reached, the last copy. */
export const ensureLocalCaseFile = (wanted: EnsureLocalCaseFileOptions): Promise<LocalCaseFile> => {
  const { onProgress, signal } = wanted
  if (signal?.aborted === true) return Promise.reject(cancelled())
  const key = caseFileCacheKey(wanted)
  const download = downloads.get(key) ?? beginDownload(key, wanted)
  download.waiting += 1
  if (onProgress !== undefined) {
    download.listeners.add(onProgress)
    if (download.progress !== null) onProgress(...download.progress)
  }
  return new Promise((resolve, reject) => {
    const leave = () => {
      signal?.removeEventListener("abort", cancel)
      download.waiting -= 1
      if (onProgress !== undefined) download.listeners.delete(onProgress)
    }
    const cancel = () => {
      leave()
      reject(cancelled())
      if (download.waiting > 0) return
      download.controller.abort()
      // A later caller must begin a new download, and not join the cancelled one.
      forgetDownload(key, download)
    }
    signal?.addEventListener("abort", cancel)
    download.file.finally(leave).then(resolve, reject)
  })
}

export interface CaseFileCacheSummary {
  readonly fileCount: number
  readonly totalBytes: number
}

const sizesBelow = async (folder: FilePath): Promise<ReadonlyArray<number>> => {
  const found = await files.list(folder)
  const sizes = found.map(({ isDirectory, name, size }) => {
    if (isDirectory) return sizesBelow(`${folder}/${name}`)
    return name === MANIFEST_NAME ? [] : [size]
  })
  return (await Promise.all(sizes)).flat()
}

export const inspectCaseFileCache = async (): Promise<CaseFileCacheSummary> => {
  const sizes = (await Promise.all(CASE_FILE_FOLDERS.map(sizesBelow))).flat()
  return { fileCount: sizes.length, totalBytes: sizes.reduce((sum, size) => sum + size, 0) }
}

/** The places of papers that the lawyer has saved herself. Rejects if the disk cannot be read: nothing may be deleted then. */
export const chosenCaseFiles = (environmentId: EnvironmentId): Promise<ReadonlySet<string>> =>
  withManifestLock(async () => chosenPlaces(await readManifest(environmentId)))

/** Deletes the files of these papers, except for those that the lawyer has saved herself. */
export const forgetCaseFiles = async (
  environmentId: EnvironmentId,
  places: ReadonlySet<string>
): Promise<void> => {
  await withManifestLock(() => removeLookedAt(environmentId, places))
  tell(environmentId)
}

/** Deletes the files of one computer, or of all, and cancels their downloads. */
export const clearCaseFileCache = async (environmentId?: EnvironmentId): Promise<void> => {
  const ended: Array<Promise<unknown>> = []
  for (const [key, download] of downloads) {
    if (environmentId !== undefined && download.environmentId !== environmentId) continue
    download.controller.abort()
    forgetDownload(key, download)
    ended.push(download.file)
  }
  await withManifestLock(async () => {
    // A browser removes no folder in which a file is being written.
    await Promise.allSettled(ended)
    const folders = environmentId === undefined ? CASE_FILE_FOLDERS : foldersOfComputer(environmentId)
    for (const folder of folders) await files.remove(folder)
  })
  tell(environmentId)
}
