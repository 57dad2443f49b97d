import { recording } from "../recorded.ts"

/** A disk in memory: the content of each file by its path, and undefined for a folder. */
const entries = new Map<string, Buffer | undefined>()

const plain = (path: string) => path.replace(/(?<=.)\/$/, "")
const above = (path: string) => path.replace(/\/[^/]*$/, "") || "/"
const isIn = (folder: string) => (path: string) => path === folder || path.startsWith(`${folder}/`)

const missing = (path: string) => new Error(`ENOENT: no such file or directory, ${path}`)

export const existsSync = (path: string) => entries.has(plain(path))

export const mkdirSync = (path: string) => {
  const folder = plain(path)
  if (folder !== "/") mkdirSync(above(folder))
  if (!entries.has(folder)) entries.set(folder, undefined)
}

export const mkdtempSync = () => {
  mkdirSync(recording.folder)
  return recording.folder
}

for (const [file, base64] of Object.entries(recording.files)) {
  mkdirSync(above(file))
  entries.set(file, Buffer.from(base64, "base64"))
}

const contentOf = (path: string) => {
  const content = entries.get(path)
  if (content === undefined) throw missing(path)
  return content
}

export const readFileSync = (path: string, encoding?: BufferEncoding) =>
  encoding === undefined ? contentOf(path) : contentOf(path).toString(encoding)
export const readFile = async (path: string) => contentOf(path)

export const writeFileSync = (path: string, content: string | Uint8Array, { flag = "w" } = {}) => {
  if (!existsSync(above(path))) throw missing(path)
  const before = (flag === "a" && entries.get(path)) || Buffer.alloc(0)
  entries.set(path, Buffer.concat([before, Buffer.from(content)]))
}
export const writeFile = async (path: string, content: string | Uint8Array) => writeFileSync(path, content)

export const statSync = (path: string, { throwIfNoEntry = true } = {}) => {
  if (!existsSync(path)) {
    if (throwIfNoEntry) throw missing(path)
    return undefined
  }
  const content = entries.get(plain(path))
  return {
    isDirectory: () => content === undefined,
    isFile: () => content !== undefined,
    mtimeMs: recording.begunAt,
    size: content?.length ?? 0
  }
}

export const readdirSync = (folder: string) =>
  [...entries.keys()]
    .filter((path) => above(path) === plain(folder) && path !== "/")
    .map((path) => ({ ...statSync(path), name: path.slice(above(path).length + 1) }))

export const rmSync = (path: string) => {
  for (const each of [...entries.keys()].filter(isIn(plain(path)))) entries.delete(each)
}

export const renameSync = (from: string, to: string) => {
  for (const path of [...entries.keys()].filter(isIn(plain(from)))) {
    entries.set(plain(to) + path.slice(plain(from).length), entries.get(path))
    entries.delete(path)
  }
}

/** An open file is known by its path. Writing appends to it. */
export const openSync = (path: string, mode: string) => {
  if (mode.startsWith("w")) writeFileSync(path, "")
  contentOf(path)
  return path
}
export const fstatSync = statSync
export const readSync = (file: string, into: Uint8Array, at: number, length: number, from: number) => {
  const read = contentOf(file).subarray(from, from + length)
  into.set(read, at)
  return read.length
}
export const writeSync = (file: string, bytes: Uint8Array) => writeFileSync(file, bytes, { flag: "a" })
export const closeSync = () => {}
