import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { digest } from "../../platform/device/digest"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { folderOfId } from "../../platform/storage/files/folderOfId"
import type { BringFile, ComputerFile } from "./computerFile"

// What a computer elsewhere shows is brought here once for each reply that names it, however often it is looked at.

const FOLDER = "cache/shown-files"
const KEPT_MS = 7 * 86_400_000

const hexOf = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("")

/** What is kept of a file besides the file itself. */
type Part = "thumbnail"

const pathOf = async (
  { environmentId, mentionedIn, resource }: ComputerFile,
  part?: Part
): Promise<FilePath> => {
  const parts = [environmentId, resource, part, ...(mentionedIn === undefined ? [] : [mentionedIn])]
  const name = new TextEncoder().encode(JSON.stringify(parts))
  return `${folderOfId(FOLDER, environmentId)}/${hexOf(await digest(name))}`
}

const copies = new Map<FilePath, Promise<FilePath>>()

/** An attachment never changes. A file of a case may have, since the app was last started. */
const isStillGood = async (path: FilePath, { resource }: ComputerFile): Promise<boolean> =>
  resource._tag === "attachment" && (await files.info(path)) !== null

const bringOnce = async (path: FilePath, file: ComputerFile, bring: BringFile): Promise<FilePath> => {
  if (!(await isStillGood(path, file))) await bring(path, new AbortController().signal)
  return path
}

/** Brings a file to this phone and resolves to its path there. If it did not come, the next call tries again. */
export const localCopy = async (file: ComputerFile, bring: BringFile, part?: Part): Promise<FilePath> => {
  const path = await pathOf(file, part)
  const known = copies.get(path)
  if (known !== undefined) return known
  const copy = bringOnce(path, file, bring)
  copies.set(path, copy)
  copy.catch(() => copies.delete(path))
  return copy
}

/** Like `localCopy`, but brings nothing: null for a file that is neither here nor on its way. */
export const knownCopy = async (file: ComputerFile, part?: Part): Promise<FilePath | null> => {
  const path = await pathOf(file, part)
  if (!copies.has(path) && (await isStillGood(path, file))) copies.set(path, Promise.resolve(path))
  return copies.get(path)?.catch(() => null) ?? null
}

/** Removes copies that were brought over a week ago and not looked at since the app started. */
export const sweepLocalCopies = async (folder: FilePath = FOLDER): Promise<void> => {
  for (const { isDirectory, modifiedAt, name } of await files.list(folder)) {
    const path: FilePath = `${folder}/${name}`
    const isOld = modifiedAt > 0 && modifiedAt < Date.now() - KEPT_MS && !copies.has(path)
    if (isDirectory) await sweepLocalCopies(path)
    else if (isOld) await files.remove(path)
  }
}

/**
 * Deletes the copies of one computer's files, or of all files, also those on their way. A view that still shows one has it
 * brought again.
 */
export const forgetLocalCopies = async (environmentId?: EnvironmentId): Promise<void> => {
  const folder = environmentId === undefined ? FOLDER : folderOfId(FOLDER, environmentId)
  const known = [...copies].filter(([path]) => path.startsWith(`${folder}/`))
  await Promise.allSettled(known.map(([, copy]) => copy))
  for (const [path] of known) copies.delete(path)
  await files.remove(folder)
}
