import { sha256 } from "@noble/hashes/sha2.js"
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { fetchedBefore } from "../../connection/assets/assetUrlAttachments"
import { letScreenDraw } from "../../platform/screen/letScreenDraw"
import type { FilePath } from "../../platform/storage/files/filePath"
import { type FileInfo, files } from "../../platform/storage/files/files"
import { folderOfId } from "../../platform/storage/files/folderOfId"
import type { BringFile, ComputerFile } from "./computerFile"

// Pictures of computers are copied to this phone, and shown from here. So they can also be enlarged and shared while their
// computer is away.

const FOLDER = "cache/shown-files"

/** For this long, nobody asks the computer whether its file has changed. */
const CURRENT_MS = 1_800_000

/** Limit for all copies together: several hundred photographs. */
const MOST_BYTES = 500_000_000

/** How a file gets to this phone. */
export interface Road {
  readonly bring: BringFile
  /** Resolves to the file's version on the computer. Null if the computer does not tell it: the file is then brought again. */
  readonly version: () => Promise<string | null>
}

/** What is made from a file and kept beside it. */
type Part = "thumbnail"

const hashOf = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)))

/** The folder with a file's versions. A later reply has its own folder, as the agent may have changed the file for it. */
const folderOf = ({ environmentId, mentionedIn, resource }: ComputerFile, part?: Part): FilePath =>
  `${folderOfId(FOLDER, environmentId)}/${hashOf(JSON.stringify([resource, mentionedIn, part]))}`

/** The version in each folder that the computer had when it was last asked. */
const current = new Map<FilePath, { readonly path: FilePath; readonly since: number }>()
const underWay = new Map<FilePath, Promise<FilePath>>()

const currentIn = async (folder: FilePath): Promise<FilePath | null> => {
  const known = current.get(folder)
  const isCurrent = known !== undefined && Date.now() - known.since < CURRENT_MS
  // The system may have emptied the cache.
  return isCurrent && (await files.info(known.path)) !== null ? known.path : null
}

/** The latest comes first. */
const versionsIn = async (folder: FilePath): Promise<ReadonlyArray<FileInfo>> =>
  (await files.list(folder)).toSorted((a, b) => b.modifiedAt - a.modifiedAt)

const latestIn = async (folder: FilePath): Promise<FilePath | null> => {
  const [latest] = await versionsIn(folder)
  return latest === undefined ? null : `${folder}/${latest.name}`
}

/** Copies that are here or on their way, by the version's name. If several replies show a version, it is brought once. */
const versions = new Map<string, Promise<FilePath>>()

const bringVersion = (name: string, path: FilePath, bring: BringFile): Promise<FilePath> => {
  const before = versions.get(name)
  const coming = (async () => {
    const other = await before?.catch(() => undefined)
    const isHere = other !== undefined && other !== path && (await files.info(other)) !== null
    await (isHere ? files.copy(other, path) : bring(path, new AbortController().signal))
    return path
  })()
  versions.set(name, coming)
  return coming
}

const bringInto = async (
  folder: FilePath,
  file: ComputerFile,
  road: Road,
  part?: Part
): Promise<FilePath> => {
  const known = await currentIn(folder)
  if (known !== null) return known
  const since = Date.now()
  const version = (await road.version()) ?? since
  // Each version has a name of its own: systems show a picture from memory for as long as its address stays the same.
  const name = hashOf(JSON.stringify([file.environmentId, file.resource, part, version]))
  const path: FilePath = `${folder}/${name}`
  // If the computer has gone back to an earlier version, that is brought again, so that it is the latest here, too.
  if ((await latestIn(folder)) !== path) await bringVersion(name, path, road.bring)
  else versions.set(name, Promise.resolve(path))
  current.set(folder, { path, since })
  return path
}

/** Brings a file to this phone, unless it is here, and resolves to its path. If it did not come, the next call tries again. */
export const localCopy = async (file: ComputerFile, road: Road, part?: Part): Promise<FilePath> => {
  const folder = folderOf(file, part)
  const coming = underWay.get(folder)
  if (coming !== undefined) return coming
  const copy = bringInto(folder, file, road, part).finally(() => underWay.delete(folder))
  underWay.set(folder, copy)
  return copy
}

/** The latest copy of a file on this phone, for the time in which its computer cannot be asked. */
export const lastCopy = async (file: ComputerFile): Promise<FilePath | null> => {
  const { environmentId, resource } = file
  const sent = resource._tag === "attachment" ? await fetchedBefore({ environmentId, ...resource }) : null
  return sent ?? latestIn(folderOf(file))
}

/** The copy that views show, if they have shown one since the app started. */
export const shownCopy = async (file: ComputerFile): Promise<FilePath | null> => {
  // An attachment never changes.
  if (file.resource._tag === "attachment") return lastCopy(file)
  const shown = current.get(folderOf(file))?.path
  return shown !== undefined && (await files.info(shown)) !== null ? shown : null
}

/** The thumbnail of a file, unless it has to be made. */
export const knownThumbnail = async (file: ComputerFile): Promise<FilePath | null> => {
  const folder = folderOf(file, "thumbnail")
  // An attachment never changes.
  return file.resource._tag === "attachment" ? latestIn(folder) : currentIn(folder)
}

/**
 * Removes earlier versions, and the files that came first if there is too much. A file that was asked for since the app started
 * stays.
 */
export const sweepLocalCopies = async (mostBytes = MOST_BYTES): Promise<void> => {
  const found: Array<{ readonly folder: FilePath; readonly modifiedAt: number; readonly size: number }> = []
  for (const { name: computer } of await files.list(FOLDER)) {
    for (const { name } of await files.list(`${FOLDER}/${computer}`)) {
      // After a year there are thousands, and nothing else runs while a phone's system answers.
      await letScreenDraw()
      const folder: FilePath = `${FOLDER}/${computer}/${name}`
      const [latest, ...earlier] = await versionsIn(folder)
      for (const version of earlier) await files.remove(`${folder}/${version.name}`)
      found.push({ folder, modifiedAt: latest?.modifiedAt ?? 0, size: latest?.size ?? 0 })
    }
  }
  let bytes = 0
  for (const { folder, size } of found.toSorted((a, b) => b.modifiedAt - a.modifiedAt)) {
    bytes += size
    if (bytes > mostBytes && !current.has(folder) && !underWay.has(folder)) await files.remove(folder)
  }
}

/**
 * Deletes the copies of one computer's files, or of all files, also those on their way. The next view of such a file has it
 * brought again.
 */
export const forgetLocalCopies = async (environmentId?: EnvironmentId): Promise<void> => {
  const folder = environmentId === undefined ? FOLDER : folderOfId(FOLDER, environmentId)
  const coming = [...underWay].flatMap(([path, copy]) => (path.startsWith(`${folder}/`) ? [copy] : []))
  await Promise.allSettled(coming)
  await files.remove(folder)
}
