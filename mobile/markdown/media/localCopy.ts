import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { digest } from "../../platform/device/digest"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { BringFile, ComputerFile } from "./computerFile"

// What a computer elsewhere shows is brought here once, however often it is looked at.

const FOLDER = "cache/shown-files"
const KEPT_MS = 7 * 86_400_000

const sweep = async () => {
  for (const { modifiedAt, name } of await files.list(FOLDER)) {
    if (modifiedAt > 0 && modifiedAt < Date.now() - KEPT_MS) await files.remove(`${FOLDER}/${name}`)
  }
}

const digestOf = async (name: unknown): Promise<string> => {
  const bytes = await digest(new TextEncoder().encode(JSON.stringify(name)))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("")
}

/** Begins the names of all copies that come from a computer. */
const markOf = async (environmentId: EnvironmentId) => (await digestOf(environmentId)).slice(0, 16)

const pathOf = async ({ environmentId, resource }: ComputerFile): Promise<FilePath> =>
  `${FOLDER}/${await markOf(environmentId)}-${await digestOf(resource)}`

const copies = new Map<FilePath, Promise<FilePath>>()

const bringOnce = async (path: FilePath, file: ComputerFile, bring: BringFile): Promise<FilePath> => {
  if (copies.size === 1) await sweep().catch(() => undefined)
  // An attachment never changes. A file of a case may have, since the app was last started.
  const isKnown = file.resource._tag === "attachment" && (await files.info(path)) !== null
  if (!isKnown) await bring(path, new AbortController().signal)
  return path
}

/** Where the file lies on this phone, once it does. One that did not come is asked for again the next time. */
export const localCopy = async (file: ComputerFile, bring: BringFile): Promise<FilePath> => {
  const path = await pathOf(file)
  const known = copies.get(path)
  if (known !== undefined) return known
  const copy = bringOnce(path, file, bring)
  copies.set(path, copy)
  copy.catch(() => copies.delete(path))
  return copy
}

/** Of one computer, or of all, with what is just coming. Whoever still shows one of them has it brought again. */
export const forgetLocalCopies = async (environmentId?: EnvironmentId): Promise<void> => {
  const mark = environmentId === undefined ? "" : await markOf(environmentId)
  const begins = `${FOLDER}/${mark}`
  const known = [...copies].filter(([path]) => path.startsWith(begins))
  await Promise.allSettled(known.map(([, copy]) => copy))
  for (const [path] of known) copies.delete(path)
  for (const { name } of await files.list(FOLDER)) {
    if (name.startsWith(mark)) await files.remove(`${FOLDER}/${name}`)
  }
}
