import { fileNames, type FilePath } from "./filePath"
import type { FileInfo, Files } from "./files"

const contents = new Map<string, { readonly bytes: Uint8Array; readonly modifiedAt: number }>()
const keyOf = (path: FilePath) => fileNames(path).join("/")

const store = (path: FilePath, bytes: Uint8Array) =>
  void contents.set(keyOf(path), { bytes, modifiedAt: Date.now() })

const infoOf = (path: string): FileInfo | null => {
  const name = path.slice(path.lastIndexOf("/") + 1)
  const file = contents.get(path)
  if (file) return { name, isDirectory: false, size: file.bytes.length, modifiedAt: file.modifiedAt }
  const isDirectory = [...contents.keys()].some((key) => key.startsWith(`${path}/`))
  return isDirectory ? { name, isDirectory, size: 0, modifiedAt: 0 } : null
}

/** Files kept in memory, for tests. A test that looks at a directory removes it first. */
export const files: Files = {
  readText: async (path) => {
    const file = contents.get(keyOf(path))
    return file ? new TextDecoder().decode(file.bytes) : null
  },
  readBytes: async (path, range) => contents.get(keyOf(path))?.bytes.slice(range?.start, range?.end) ?? null,
  write: async (path, content) =>
    store(path, typeof content === "string" ? new TextEncoder().encode(content) : content.slice()),
  writePieces: async (path, next) => {
    const pieces: Array<Uint8Array> = []
    for (let piece = await next(); piece !== null; piece = await next()) pieces.push(piece)
    store(path, new Uint8Array(pieces.flatMap((piece) => [...piece])))
  },
  copy: async (from, to) => {
    const file = contents.get(keyOf(from))
    if (!file) throw new Error("There is no file to copy")
    store(to, file.bytes)
  },
  move: async (from, to) => {
    const file = contents.get(keyOf(from))
    if (!file) throw new Error("There is no file to move")
    contents.delete(keyOf(from))
    contents.set(keyOf(to), file)
  },
  remove: async (path) => {
    for (const key of contents.keys()) {
      if (`${key}/`.startsWith(`${keyOf(path)}/`)) contents.delete(key)
    }
  },
  info: async (path) => infoOf(keyOf(path)),
  list: async (directory) => {
    const prefix = `${keyOf(directory)}/`
    const below = [...contents.keys()].filter((key) => key.startsWith(prefix))
    const names = new Set(below.map((key) => key.slice(prefix.length).split("/", 1)[0]))
    return [...names].map((name) => infoOf(`${prefix}${name}`)).filter((info) => info !== null)
  },
  uri: async (path) => `memory:///${keyOf(path)}`,
  releaseUri: () => undefined
}
