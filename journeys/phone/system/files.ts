import { randomUUID } from "node:crypto"
import * as fs from "node:fs"
import * as path from "node:path"
import { fileURLToPath, pathToFileURL } from "node:url"
import type { Phone } from "../phone.ts"
import { SharedObject } from "./sharedObject.ts"

/**
 * The system gives the app such addresses, and no paths, for a folder that the user has opened to it and for the files in
 * there.
 */
const DOCUMENT = /^content:\/\/documents\/([^/]+)\/?$/

const documentAddress = (place: string) => `content://documents/${encodeURIComponent(place)}`

/** Characters that have to be escaped in an address. The system refuses them. */
const NO_ADDRESS = /[[\]^`{|}"<>\\\s]/

const pathOf = (uri: string) => {
  const document = DOCUMENT.exec(uri)?.[1]
  if (document !== undefined) return decodeURIComponent(document)
  if (NO_ADDRESS.test(uri)) throw new Error(`Illegal character in ${uri}`)
  return fileURLToPath(uri)
}

const addressOf = (folder: string) => `${pathToFileURL(folder).href}/`

/** Like the system, this does not create the folder of the file. */
const writeInto = (file: string, content: string | Uint8Array, isAppended: boolean) =>
  fs.writeFileSync(file, content, { flag: isAppended ? "a" : "w" })

/** The address of a file, or of the folder into which it goes under its own name. */
type Destination = { readonly uri: string }

const placeFor = (from: string, { uri }: Destination): string =>
  uri.endsWith("/") ? path.join(pathOf(uri), path.basename(from)) : pathOf(uri)

const refuseTaken = (target: string, { overwrite = false }: { readonly overwrite?: boolean } = {}) => {
  if (!overwrite && fs.existsSync(target)) throw new Error("The destination already exists.")
}

/** Copying onto a document fails. The system deletes the old file first, and then there is nothing left to write to. */
const refuseDocument = ({ uri }: Destination) => {
  if (!DOCUMENT.test(uri)) return
  fs.rmSync(pathOf(uri))
  throw new Error("There is no such document.")
}

class Entry extends SharedObject {
  readonly uri: string
  constructor(uri: string) {
    super()
    this.uri = uri
  }
  validatePath() {}
  get path() {
    return pathOf(this.uri)
  }
  get exists() {
    return fs.existsSync(this.path)
  }
  get modificationTime() {
    return fs.statSync(this.path, { throwIfNoEntry: false })?.mtimeMs ?? null
  }
  delete() {
    fs.rmSync(this.path, { recursive: true })
  }
  async copy(destination: Destination, options?: { readonly overwrite?: boolean }) {
    const target = placeFor(this.path, destination)
    refuseTaken(target, options)
    refuseDocument(destination)
    fs.cpSync(this.path, target, { recursive: true })
  }
  async move(destination: Destination, options?: { readonly overwrite?: boolean }) {
    if (DOCUMENT.test(this.uri)) throw new Error("The user would not find her own file any more.")
    const target = placeFor(this.path, destination)
    refuseTaken(target, options)
    fs.renameSync(this.path, target)
  }
}

class FileHandle extends SharedObject {
  readonly #file: number
  offset = 0
  constructor(file: string, mode: string) {
    super()
    this.#file = fs.openSync(file, mode)
  }
  get size() {
    return fs.fstatSync(this.#file).size
  }
  async readBytes(length: number) {
    const bytes = new Uint8Array(length)
    const read = fs.readSync(this.#file, bytes, 0, length, this.offset)
    this.offset += read
    return bytes.subarray(0, read)
  }
  async writeBytes(bytes: Uint8Array) {
    fs.writeSync(this.#file, bytes)
  }
  close() {
    fs.closeSync(this.#file)
  }
}

class StoredFile extends Entry {
  override get exists() {
    return fs.statSync(this.path, { throwIfNoEntry: false })?.isFile() ?? false
  }
  get size() {
    return fs.statSync(this.path, { throwIfNoEntry: false })?.size ?? 0
  }
  async text() {
    return fs.readFileSync(this.path, "utf8")
  }
  async bytes() {
    return new Uint8Array(fs.readFileSync(this.path))
  }
  async write(content: string | Uint8Array, { append = false }: { readonly append?: boolean } = {}) {
    writeInto(this.path, content, append)
  }
  open(mode: string) {
    return new FileHandle(this.path, mode)
  }
  /** No other app on this phone shows files. */
  async canPreview() {
    return false
  }
}

class FileSystemDirectory extends Entry {
  override get exists() {
    return fs.statSync(this.path, { throwIfNoEntry: false })?.isDirectory() ?? false
  }
  create({ idempotent = false, intermediates = false } = {}) {
    if (!(idempotent && this.exists)) fs.mkdirSync(this.path, { recursive: intermediates })
  }
  createFile(name: string) {
    const file = path.join(this.path, name)
    writeInto(file, "", false)
    return new StoredFile(documentAddress(file))
  }
  info() {
    return { exists: this.exists, modificationTime: this.modificationTime }
  }
  listAsRecords() {
    return fs.readdirSync(this.path, { withFileTypes: true }).map((entry) => {
      const isDirectory = entry.isDirectory()
      const { href } = pathToFileURL(path.join(this.path, entry.name))
      return { isDirectory, uri: isDirectory ? `${href}/` : href }
    })
  }
}

/** The phone's own storage, in a folder of this machine. */
export const openStorage = (root: string) => {
  const folder = (name: string) => {
    const made = path.join(root, name)
    fs.mkdirSync(made, { recursive: true })
    return made
  }
  const [cache, kept] = [folder("cache"), folder("files")]
  return {
    databases: folder("databases"),
    /** Where the lawyer finds what an app has saved for her. */
    documents: folder("Documents"),
    folders: {
      bundleDirectory: "asset://",
      cacheDirectory: addressOf(cache),
      documentDirectory: addressOf(kept)
    },
    folderOf: (directory: "cache" | "document") => (directory === "cache" ? cache : kept),
    /** A file of its own in the cache, as the system makes one for what is chosen. */
    newCacheFile: (owner: string, name: string, content: string | Uint8Array): string => {
      const file = path.join(cache, owner, name)
      fs.mkdirSync(path.dirname(file), { recursive: true })
      writeInto(file, content, false)
      return pathToFileURL(file).href
    },
    remove: () => fs.rmSync(root, { recursive: true, force: true })
  }
}

export type Storage = ReturnType<typeof openStorage>

/** Keeps the name of a chosen file. A new folder for each makes sure that no two have the same place. */
export const chosenFile = (storage: Storage, owner: string, name: string, content: Uint8Array) =>
  storage.newCacheFile(path.join(owner, randomUUID()), name, content)

/** Like `chosenFile`, but the file stays with the app that offers it, and can only be read by this address. */
export const chosenDocument: typeof chosenFile = (...file) =>
  documentAddress(fileURLToPath(chosenFile(...file)))

/** Moves by a single rename, which replaces whatever has the new name. */
const moveAsync = async ({ from, to }: { readonly from: string; readonly to: string }) =>
  fs.renameSync(pathOf(from), pathOf(to))

/** The modules over which the app reads and writes files. */
export const fileModules = (
  { documents, folders }: Storage,
  fetchFile: typeof fetch,
  phone: Pick<Phone, "folder" | "give" | "turnsBack">
) => {
  /** When the user cancels, the error's code is made of a class name, which release builds may shorten: hence "ERR_A7". */
  const pickDirectoryAsync = async (first?: string) => {
    // At first, the system shows only folders that no app may have, and the user turns back. So the app has to suggest
    // Documents.
    if (first?.endsWith("primary%3ADocuments")) phone.folder ??= documents
    if (!phone.turnsBack && phone.folder !== null)
      return new FileSystemDirectory(documentAddress(phone.folder))
    phone.turnsBack = false
    throw Object.assign(new Error("The file picker was cancelled by the user"), { code: "ERR_A7" })
  }
  class FileSystemFile extends StoredFile {
    override open(mode: string) {
      const file = this.path
      const handle = super.open(mode)
      if (!file.startsWith(documents)) return handle
      return Object.assign(handle, {
        close: () => {
          FileHandle.prototype.close.call(handle)
          phone.give(file, fs.readFileSync(file))
        }
      })
    }
  }
  class FileSystemUploadTask extends SharedObject {
    readonly #cancelling = new AbortController()
    async start(url: string, file: StoredFile, options: UploadOptions) {
      const bytes = new Blob([await file.bytes()], { type: options.mimeType ?? "" })
      const form = new FormData()
      form.append(options.fieldName ?? "file", bytes, path.basename(file.path))
      const answer = await fetchFile(url, {
        method: options.httpMethod,
        headers: options.headers ?? {},
        body: options.uploadType === MULTIPART ? form : bytes,
        signal: this.#cancelling.signal
      })
      return {
        status: answer.status,
        headers: Object.fromEntries(answer.headers),
        body: await answer.text()
      }
    }
    cancel() {
      this.#cancelling.abort()
    }
  }

  const downloading = new Map<string, AbortController>()
  const downloadFileAsync = async (url: string, to: Destination, options: object, id?: string) => {
    const cancelling = new AbortController()
    if (id !== undefined) downloading.set(id, cancelling)
    const answer = await fetchFile(url, { signal: cancelling.signal })
    if (!answer.ok) throw new Error(`The server answered with ${answer.status}.`)
    const target = placeFor(new URL(url).pathname, to)
    refuseTaken(target, { overwrite: "idempotent" in options && options.idempotent === true })
    writeInto(target, await answer.bytes(), false)
    return pathToFileURL(target).href
  }
  return {
    ExponentFileSystem: { ...folders, moveAsync },
    FileSystem: {
      ...folders,
      FileSystemFile,
      FileSystemDirectory,
      FileSystemUploadTask,
      downloadFileAsync,
      cancelDownloadAsync: (id: string) => downloading.get(id)?.abort(),
      pickDirectoryAsync
    }
  }
}

const MULTIPART = 1

interface UploadOptions {
  readonly httpMethod: string
  readonly uploadType: number
  readonly headers?: Readonly<Record<string, string>>
  readonly fieldName?: string
  readonly mimeType?: string
}
